/*
 * Uploads files left in a drive's cache folder without mounting the drive, either before a mount
 * of the same cache or on the user's order. Both ways end in `#send`, which lets `sendUnsent` do
 * the uploads and then scans the cache again to count what still waits. The user's order first
 * takes the cache for itself and checks the sign-in, the endpoint and, for an encrypted cache, the
 * passwords. `sendBefore` checks none of this and works with the owner and passwords it is given.
 * Each run keeps its abort controller in a shared set, through which `stop` reaches it.
 */
import { rm } from 'node:fs/promises';
import { join } from 'node:path';
import type { Owner } from '@corvane/bridge/connections/owner.ts';
import type { UploadUnsentReply, UploadUnsentRequest } from '@corvane/bridge/mounted-drive/drives.ts';
import { codedError } from '../../errors/codedError.ts';
import { countFiles, type DriveEvents, filesOf } from '../drives/driveEvents.ts';
import type { DriveServices } from '../drives/driveServices.ts';
import type { Exclusive } from '../drives/exclusive.ts';
import { type Crypt, cryptIdentityFor, validateRcloneCryptOptions } from '../rclone/cryptOptions.ts';
import { cacheIdFor, type DriveCaches, legacyCacheIdFor } from './driveCaches.ts';
import { Encryptor } from './encryptor.ts';
import { type CacheManifest, readCacheManifest } from './manifest.ts';
import { pendingCount } from './scanCache.ts';
import { type SentFiles, sendUnsent } from './sendUnsent.ts';

interface UnsentTools {
  services: DriveServices;
  caches: DriveCaches;
  events: DriveEvents;
  exclusive: Exclusive;
  /**
   * `upload` calls this detached from its object, so an implementation cannot rely on `this`.
   */
  isActive(cacheId: string): boolean;
}

/**
 * An encryptor is made only when `crypt` and `rclonePath` are both there, so an encrypted cache
 * needs both.
 */
interface Sending {
  owner: Owner;
  crypt: Crypt | undefined;
  rclonePath: string | undefined;
}

/** Files that were saved to a drive and have not reached S3: sends them without one. */
export class UnsentFiles {
  readonly #tools: UnsentTools;
  /**
   * One controller for each `#send` under way. It goes in before the first await there and comes
   * out in `finally`, also after a failure.
   */
  readonly #runs = new Set<AbortController>();

  constructor(tools: UnsentTools) {
    this.#tools = tools;
  }

  /** Lets go of what is being sent, which stays on this computer. */
  stop(reason: string): void {
    // This only signals. Each run takes itself out of the set when it has wound down, so
    // `isActive` can stay true for a while after.
    for (const run of this.#runs) run.abort(new Error(reason));
  }

  get isActive(): boolean {
    return this.#runs.size > 0;
  }

  /** Sends what a drive has left, before it is there again. What cannot be sent does not hold it up. */
  async sendBefore(
    cacheId: string,
    { mountPath, ...sending }: Sending & { mountPath: string },
  ): Promise<void> {
    const folder = this.#tools.caches.folderOf(cacheId);
    const manifest = (await readCacheManifest(folder))!;
    const { uploaded, remaining, besides } = await this.#send(cacheId, manifest, sending);
    // Without an upload there is no event, even when files still wait.
    if (uploaded === 0) return;
    this.#tools.events.record({
      type: 'uploads-finished',
      bucket: manifest.bucket,
      prefix: manifest.prefix,
      mountPath,
      pendingUploads: remaining,
      message: `Uploaded ${filesOf(uploaded)} an earlier session of this drive had not finished.${tellBesides(besides)}`,
    });
  }

  /** For the user's order to send them now. */
  async upload(request: UploadUnsentRequest): Promise<UploadUnsentReply> {
    const { cacheId } = request;
    const { services, caches, exclusive, isActive, events } = this.#tools;
    if (isActive(cacheId)) throw new Error('This drive is mounted; it uploads these files itself');
    // Throws at once instead of waiting its turn. `using` frees the cache on every way out,
    // including the refusals below.
    using _ = exclusive.take(cacheId, 'This drive is just being mounted, or its files are being uploaded');
    const manifest = await readCacheManifest(caches.folderOf(cacheId));
    if (!manifest) throw new Error('Cache not found');
    const owner = services.identity.currentOwner();
    if (!owner) throw new Error('Sign in to upload these files');
    this.#refuseOthers(manifest, owner, request.useCurrentSignIn === true);
    const crypt = validateRcloneCryptOptions(request);
    if (manifest.encrypted) this.#checkPasswords(cacheId, manifest, crypt);
    // Only an encrypted cache needs rclone here; plain files are sent on a computer without it.
    const rclonePath = manifest.encrypted ? (await services.findRclone())?.path : undefined;
    if (manifest.encrypted && !rclonePath)
      throw new Error('rclone is not installed or not available on PATH');

    // Passwords given for a cache that is not encrypted are dropped here, so its files go up as
    // they are.
    const { remaining, ...sent } = await this.#send(cacheId, manifest, {
      owner,
      crypt: manifest.encrypted ? crypt : undefined,
      rclonePath,
    });
    const { bucket, prefix } = manifest;
    if (sent.uploaded > 0) {
      events.record({
        type: 'uploads-finished',
        ...{ bucket, prefix, pendingUploads: remaining },
        message: `Uploaded ${filesOf(sent.uploaded)} from ${bucket} that had not reached S3.${tellBesides(sent.besides)}`,
      });
    }
    // The first failure speaks for all: with three files left, the text is "3 files could not be
    // uploaded: " and that one error.
    const [first] = sent.failed;
    const error = `${filesOf(remaining)} could not be uploaded${first ? `: ${first.error}` : ''}`;
    return {
      success: sent.failed.length === 0 && remaining === 0,
      ...sent,
      remaining,
      ...(remaining > 0 && { error }),
    };
  }

  /**
   * The user's agreement lifts only the refusal over another identity, never the one over another
   * endpoint. A manifest that lacks either value passes that check.
   */
  #refuseOthers({ identity, identityLabel, endpoint }: CacheManifest, owner: Owner, isAgreed: boolean): void {
    const { identity: signedIn } = this.#tools.services;
    if (identity !== undefined && identity !== owner.identity && !isAgreed) {
      const label = signedIn.getIdentity()?.label;
      throw codedError(
        'OTHER_SIGN_IN',
        `These files were saved while signed in as ${identityLabel ?? 'another account'}. Sign in with it to upload them, or upload them with ${label}.`,
      );
    }
    // A null endpoint counts as 'aws', while undefined means that none was noted and nothing can
    // be compared.
    if (endpoint !== undefined && (endpoint ?? 'aws') !== owner.endpoint)
      throw new Error('These files belong to a different S3 endpoint. Sign in to it to upload them.');
  }

  /** The name of a cache holds its passwords: files that went up under others would be lost. */
  #checkPasswords(cacheId: string, manifest: CacheManifest, given: Crypt | undefined): void {
    if (!given)
      throw new Error('This drive is encrypted. Enter its encryption passwords to upload the files.');
    const { clients, identity } = this.#tools.services;
    const endpoint = clients.getEndpointConfig()?.endpoint ?? 'aws';
    const { bucket, prefix, mountPath = '' } = manifest;
    // Passwords are not compared with stored ones: the cache's name is worked out anew from those
    // given, and only the right ones lead to the same `cacheId`.
    const place = { endpoint, bucket, prefix, crypt: cryptIdentityFor(given) };
    if (manifest.identity !== undefined) {
      // Takes the identity from the manifest, not the one signed in now. Otherwise right passwords
      // would fail for a user who agreed to upload with another sign-in.
      if (cacheIdFor({ ...place, identity: manifest.identity }) === cacheId) return;
      throw new Error('Those encryption passwords are not the ones this drive used.');
    }
    // A manifest without an identity belongs to a cache named by access key and mount path, so
    // here the same key must be signed in as well.
    const accessKeyId = clients.getCredentials()?.accessKeyId ?? '';
    if (legacyCacheIdFor(accessKeyId, place, mountPath) === cacheId && identity.currentOwner()) return;
    throw new Error(
      'Those encryption passwords, or this sign-in, are not the ones this drive used. Sign in with the access key the drive was mounted with and try again.',
    );
  }

  async #send(
    cacheId: string,
    manifest: CacheManifest,
    { owner, crypt, rclonePath }: Sending,
  ): Promise<SentFiles & { remaining: number }> {
    const { services, caches } = this.#tools;
    const folder = caches.folderOf(cacheId);
    const encrypting = join(folder, 'encrypting');
    const run = new AbortController();
    this.#runs.add(run);
    try {
      // A run that was killed may have left something there.
      await rm(encrypting, { recursive: true, force: true });
      const sent = await sendUnsent(services, {
        manifest,
        owner,
        scan: await caches.scan(folder),
        encryptor: crypt && rclonePath ? new Encryptor(rclonePath, crypt, encrypting) : undefined,
        signal: run.signal,
      });
      // Counted from the folder anew, so files that the run could not send are in the number that
      // is noted and returned.
      const remaining = pendingCount(await caches.scan(folder));
      await caches.noteWaiting(folder, remaining);
      return { ...sent, remaining };
    } finally {
      this.#runs.delete(run);
    }
  }
}

/**
 * For the one key `a/x.txt` this gives " 1 file is beside what somebody else has changed
 * meanwhile: a/x.txt". The leading space lets it follow a finished sentence, and no keys add
 * nothing.
 */
function tellBesides(keys: readonly string[]): string {
  if (keys.length === 0) return '';
  return ` ${countFiles(keys.length, ['is', 'are'])} beside what somebody else has changed meanwhile: ${keys.join(', ')}`;
}

/** The refusal to delete a cache with files that are nowhere else. */
export const unsentRefusal = (count: number): string =>
  `${countFiles(count, ['in this cache has', 'in this cache have'])} not reached S3. Upload them first, or confirm that you want to delete them.`;

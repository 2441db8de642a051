/*
 * Copies folders of buckets to the local disk with rclone and keeps a list of these pins. A pin is
 * listed as syncing and answered while its copy goes on: rclone fetches into a folder beside the
 * content, a thread moves what has arrived into place, and the entry ends as ready or error. The
 * map of running copies is shared by all of this: it refuses a second copy or an unpin meanwhile,
 * and tells which copies to abort and wait for.
 */
import { hash } from 'node:crypto';
import { mkdir } from 'node:fs/promises';
import { join } from 'node:path';
import { ListObjectsV2Command } from '@aws-sdk/client-s3';
import type { OfflinePin, PinRequest, UnpinRequest } from '@corvane/bridge/mounted-drive/drives.ts';
import type { Shell } from '@corvane/shell';
import { holdClient, uninterrupted } from '../../connections/index.ts';
import { openFolder } from '../../disk/openFolder.ts';
import { codedError } from '../../errors/codedError.ts';
import { messageOf } from '../../errors/messageOf.ts';
import { requireConfirmation } from '../../requests/inputs.ts';
import { AnsweringThread } from '../../threads/answeringThread.ts';
import { isCacheId } from '../cache/driveCaches.ts';
import type { DriveJob, DriveJobs } from '../drives/driveJobs.ts';
import type { DriveServices } from '../drives/driveServices.ts';
import { cryptIdentityFor, validateRcloneCryptOptions } from '../rclone/cryptOptions.ts';
import { buildVirtualDriveS3Args } from '../rclone/mountArgs.ts';
import {
  buildVirtualDriveRemote,
  normalizeVirtualDrivePrefix,
  refuseUnreachablePrefix,
} from '../rclone/remote.ts';
import { reasonOf, runRclone } from '../rclone/runRclone.ts';
import { applyNativePinStatus } from './nativeMark.ts';
import { pinFoldersOf } from './pinFiles.ts';
import { PinsFile } from './pinsFile.ts';
import type { pinAnswers } from './pinThread.ts';

interface PinTools {
  services: DriveServices;
  jobs: DriveJobs;
  system: Pick<Shell['system'], 'openPath'>;
}

interface Copy {
  identity: string;
  stop: AbortController;
  ended: Promise<void>;
}

const interrupted = 'The previous offline sync was interrupted; refresh the pin to resume.';

/** Folders of buckets that are kept on this computer whole. */
export class OfflinePins {
  readonly #tools: PinTools;
  readonly #root: string;
  readonly #file: PinsFile;
  readonly #copies = new Map<string, Copy>();
  readonly #thread = new AnsweringThread<typeof pinAnswers>(new URL('./pinThread.ts', import.meta.url));

  constructor(tools: PinTools) {
    this.#tools = tools;
    this.#root = join(tools.services.shell.userDataFolder, 'virtual-drive-pins');
    this.#file = new PinsFile(this.#root);
  }

  get running(): string[] {
    return [...this.#copies.keys()];
  }

  async list(): Promise<OfflinePin[]> {
    const pins = await this.#file.read();
    // The file alone cannot tell whether a copy is alive. An entry that says syncing without a
    // running copy is left over, for example from a program that ended midway. Only the answer is
    // changed, not the file.
    return pins.map((pin) =>
      pin.status === 'syncing' && !this.#copies.has(pin.pinId)
        ? { ...pin, status: 'interrupted', error: interrupted }
        : pin,
    );
  }

  /** Begins to copy a folder, or what has changed in it since. Answers at once. */
  async pin(request: PinRequest): Promise<OfflinePin> {
    const { services, jobs } = this.#tools;
    const rclone = await services.findRclone();
    if (!rclone) throw new Error('rclone is not installed or not available on PATH');
    const bucket = String(request.bucket ?? '').trim();
    refuseUnreachablePrefix(request.prefix);
    const prefix = normalizeVirtualDrivePrefix(request.prefix);
    const remote = buildVirtualDriveRemote(bucket, prefix);
    const crypt = validateRcloneCryptOptions(request);
    const endpointName = services.clients.getEndpointConfig()?.endpoint ?? 'aws';
    const pinId = pinIdOf(endpointName, bucket, prefix, cryptIdentityFor(crypt));
    if (this.#copies.has(pinId)) throw new Error('This offline pin is already refreshing');
    const stop = new AbortController();
    const { promise: ended, resolve: end } = Promise.withResolvers<void>();
    const identity = services.identity.currentOwner()?.identity ?? '';
    // No await lies between the check above and this line, so two calls for the same pin cannot
    // both pass. From here on every way out has to delete the entry and call end, or the pin stays
    // locked and stop waits for ever.
    this.#copies.set(pinId, { identity, stop, ended });
    let job: DriveJob | undefined;
    try {
      job = await jobs.prepare({ bucket, prefix, crypt, rclonePath: rclone.path });
      const folder = join(this.#root, pinId);
      const { content } = pinFoldersOf(folder);
      await mkdir(content, { recursive: true, mode: 0o700 });
      const now = new Date().toISOString();
      let pin!: OfflinePin;
      // The edit has run when this await returns, so pin is set by then. An earlier entry hands on
      // its createdAt, size and native status; its error is dropped, and the new entry goes to the
      // end of the list.
      await this.#file.change((pins) => {
        const before = pins.find((each) => each.pinId === pinId);
        pin = {
          ...{
            pinId,
            bucket,
            prefix,
            region: job!.region,
            localPath: content,
            encrypted: crypt !== undefined,
          },
          ...{ status: 'syncing', createdAt: before?.createdAt ?? now, updatedAt: now },
          ...{ sizeBytes: before?.sizeBytes, nativeStatus: before?.nativeStatus },
        };
        return [...pins.filter((each) => each !== before), pin];
      });
      // It goes on when the request has ended.
      void uninterrupted(() =>
        this.#copy(pin, job!, crypt ? 'crypt:' : remote, rclone.path, stop.signal),
      ).finally(() => {
        this.#copies.delete(pinId);
        end();
      });
      return pin;
    } catch (error) {
      // Until the copy has begun, the lease is released here; after that #copy does it.
      job?.lease.release();
      this.#copies.delete(pinId);
      end();
      throw error;
    }
  }

  async #copy(
    { pinId, encrypted, bucket, prefix }: OfflinePin,
    job: DriveJob,
    remote: string,
    path: string,
    signal: AbortSignal,
  ): Promise<void> {
    const folder = join(this.#root, pinId);
    const { content, arriving } = pinFoldersOf(folder);
    let outcome: Partial<OfflinePin>;
    try {
      // With --compare-dest rclone skips files that are already the same in content, so a refresh
      // fetches only what is new or changed. Nothing in content is touched while it runs.
      const run = await runRclone({
        path,
        args: [
          ...['copy', remote, arriving, '--compare-dest', content],
          ...['--create-empty-src-dirs', '--metadata', '--log-level', 'NOTICE'],
          ...(encrypted ? [] : buildVirtualDriveS3Args(job.region, job.endpoint)),
        ],
        env: job.env,
        // As long as it takes.
        timeLimit: 2 ** 31 - 1,
        signal,
      });
      // Even a run that succeeded is not taken in once the copy has been aborted.
      signal.throwIfAborted();
      if (run.outcome !== 'succeeded') throw new Error(reasonOf(run));
      const edited = await this.#thread.ask('takeInArrived', folder);
      // With wrong passwords rclone passes over the names it cannot decrypt and still succeeds. So
      // when an encrypted copy has no files, the bucket is asked: objects there mean that the
      // passwords open none of them, while a folder that is really empty is fine.
      const isEmpty = encrypted && !(await this.#thread.ask('hasFiles', content));
      if (isEmpty && (await this.#hasObjects(bucket, prefix)))
        throw new Error('Nothing in this folder can be opened with these encryption passwords.');
      const sizeBytes = await this.#thread.ask('measure', content);
      const nativeStatus = await applyNativePinStatus(content);
      // Edited files do not make the copy fail: the status is ready, and the error names what was
      // left alone.
      const kept =
        edited.length > 0 ? `Not replaced, as they were edited here: ${edited.join(', ')}` : undefined;
      outcome = { status: 'ready', sizeBytes, nativeStatus, error: kept };
    } catch (error) {
      outcome = { status: 'error', error: messageOf(signal.aborted ? signal.reason : error) };
    } finally {
      job.lease.release();
    }
    const updatedAt = new Date().toISOString();
    // Nobody handles a failure of this method, so one in writing is logged and not thrown. The
    // entry then still says syncing, which list shows as interrupted.
    await this.#file
      .change((pins) => pins.map((pin) => (pin.pinId === pinId ? { ...pin, ...outcome, updatedAt } : pin)))
      .catch((error) =>
        console.warn('[virtualDrive] The list of pins could not be written:', messageOf(error)),
      );
  }

  async #hasObjects(bucket: string, prefix: string): Promise<boolean> {
    const folder = prefix && `${prefix}/`;
    const client = holdClient(this.#tools.services)();
    const { Contents = [] } = await client.send(
      new ListObjectsV2Command({ Bucket: bucket, Prefix: folder, MaxKeys: 2 }),
    );
    // Two keys are enough, as at most one can be the folder's own object. For the prefix 'a', the
    // key 'a/' alone gives false, while 'a/' and 'a/one.txt' give true.
    return Contents.some(({ Key }) => Key !== folder);
  }

  async open(pinId: unknown): Promise<string> {
    const pin = (await this.#file.read()).find((each) => each.pinId === pinId);
    if (!pin) throw new Error('Offline pin not found');
    await openFolder(this.#tools.system, pin.localPath);
    return pin.localPath;
  }

  /** Deletes a copy. Fails at first when files in it were edited, as they are nowhere else. */
  async unpin({ pinId, confirmation, discardEdited }: UnpinRequest): Promise<void> {
    requireConfirmation(
      isCacheId(pinId) && confirmation === pinId,
      'Exact offline pin confirmation is required',
    );
    if (this.#copies.has(pinId))
      throw new Error('Wait for the offline refresh to finish before removing this pin');
    // A pin that is not listed counts as removed: the call succeeds and touches no files.
    if (!(await this.#file.read()).some((pin) => pin.pinId === pinId)) return;
    const folder = join(this.#root, pinId);
    const edited = discardEdited === true ? [] : await this.#thread.ask('findEditedFiles', folder);
    if (edited.length > 0) {
      const named = edited.slice(0, 10).join(', ');
      // Twelve edited files give ten names and ' and 2 more'.
      const more = edited.length > 10 ? ` and ${edited.length - 10} more` : '';
      throw codedError(
        'EDITED_FILES',
        `Edited in this offline copy, and nowhere else: ${named}${more}. Press Unpin again to delete them, too.`,
      );
    }
    // The files go before the entry: if deleting them fails, the pin stays listed and can be
    // unpinned again.
    await this.#thread.ask('remove', folder);
    await this.#file.change((pins) => pins.filter((pin) => pin.pinId !== pinId));
  }

  /** Ends copies that nobody is signed in for any more; all of them without an identity. */
  async stop(reason: string, current?: string | null): Promise<void> {
    // A copy's identity is a string, empty when nobody was signed in, so neither null nor
    // undefined equals it and all copies are stopped.
    const copies = [...this.#copies.values()].filter(({ identity }) => identity !== current);
    for (const copy of copies) copy.stop.abort(new Error(reason));
    // Each ended resolves after the copy has left the map, so the same pin can be begun again or
    // removed afterwards.
    await Promise.all(copies.map(({ ended }) => ended));
  }
}

/** The same under every sign-in. */
function pinIdOf(...parts: [endpoint: string, bucket: string, prefix: string, crypt: string]): string {
  // Takes 20 of the 64 hex digits. Another endpoint, bucket, prefix or crypt identity gives
  // another pin with its own folder.
  return hash('sha256', parts.join(':')).slice(0, 20);
}

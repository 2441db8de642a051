import { createHash } from 'node:crypto';
import { createReadStream } from 'node:fs';
import { stat } from 'node:fs/promises';
import { pipeline } from 'node:stream/promises';
import type { Owner } from '@corvane/bridge/connections/owner.ts';
import { inLanes } from '../../async/inLanes.ts';
import { holdClient, type SignedIn } from '../../connections/index.ts';
import { codedError } from '../../errors/codedError.ts';
import { messageOf } from '../../errors/messageOf.ts';
import { keepBothRelativePath } from '../../folder-sync/index.ts';
import { findObject, type ObjectHead } from '../../s3/findObject.ts';
import { readReplaced } from '../../s3/readReplaced.ts';
import { conditionToReplace } from '../../s3/writeOnCondition.ts';
import type { Transfers } from '../../transfers/index.ts';
import { hasControlCharacters } from '../rclone/controlCharacters.ts';
import type { Encryptor } from './encryptor.ts';
import { judgeObject, notedTime } from './judgeObject.ts';
import type { CacheManifest } from './manifest.ts';
import { type CachedFile, type CacheScan, forgetUploadedItem } from './scanCache.ts';

interface SendingServices extends SignedIn {
  transfers: { uploads: Pick<Transfers['uploads'], 'uploadOverseen'> };
}

interface UnsentOrder {
  scan: CacheScan;
  manifest: Pick<CacheManifest, 'bucket' | 'prefix'>;
  owner: Owner;
  /** For the files of an encrypted drive. */
  encryptor: Encryptor | undefined;
  signal: AbortSignal;
}

export interface SentFiles {
  uploaded: number;
  failed: { path: string; error: string }[];
  /** The keys of those that went up beside somebody else's newer object. */
  besides: string[];
}

/** How many files go up at once. */
const lanes = 4;

/**
 * Sends the files that drives have left on this computer. None replaces an object that somebody else has changed since: such a
 * file gets a name of its own beside it. Each is kept here until it has arrived.
 */
export async function sendUnsent(services: SendingServices, order: UnsentOrder): Promise<SentFiles> {
  const sent: SentFiles = { uploaded: 0, failed: [], besides: [] };
  await inLanes(lanes, order.scan.pending, async (file) => {
    try {
      order.signal.throwIfAborted();
      const beside = await sendFile(services, order, file);
      if (beside) sent.besides.push(beside);
      sent.uploaded++;
    } catch (error) {
      sent.failed.push({ path: file.remotePath, error: messageOf(error) });
    }
  });
  return sent;
}

/** Answers the key of a file that went up beside another. */
async function sendFile(
  services: SendingServices,
  order: UnsentOrder,
  file: CachedFile,
): Promise<string | undefined> {
  if (file.problem) throw new Error(file.problem);
  const path = pathBelow(order, file);
  let beside: string | undefined;
  for (let attempt = 0; attempt < 5; attempt++) {
    await using source = await openSource(order, file, beside ?? path);
    if (await sendSource(services, order, file, source)) {
      forgetUploadedItem(file);
      return beside && source.key;
    }
    beside = keepBothRelativePath(path);
  }
  throw new Error('The object at its place changes all the time.');
}

interface Source extends AsyncDisposable {
  filePath: string;
  key: string;
}

/** What goes up for a file: itself, or what it is encrypted as. */
async function openSource(
  { manifest, encryptor }: UnsentOrder,
  file: CachedFile,
  path: string,
): Promise<Source> {
  const folder = manifest.prefix ? `${manifest.prefix}/` : '';
  if (!isEncrypted(file))
    return { filePath: file.dataPath, key: folder + path, async [Symbol.asyncDispose]() {} };
  if (!encryptor) throw new Error("Needs the drive's encryption passwords");
  const encrypted = await encryptor.encrypt(file.dataPath, path);
  return {
    filePath: encrypted.filePath,
    key: folder + encrypted.path,
    [Symbol.asyncDispose]: encrypted[Symbol.asyncDispose],
  };
}

/** Answers false when there is somebody else's object at its place. */
async function sendSource(
  services: SendingServices,
  { manifest: { bucket: bucketName }, owner, signal }: UnsentOrder,
  file: CachedFile,
  { filePath, key }: Source,
): Promise<boolean> {
  const client = holdClient(services);
  const { size, mtimeMs } = await stat(filePath);
  const found = await findObject(client(), bucketName, key);
  if (found) {
    const md5 = isEncrypted(file) ? undefined : await md5Of(filePath);
    const { birthtimeMs } = await stat(file.dataPath);
    const madeAt = birthtimeMs && birthtimeMs + client().config.systemClockOffset;
    const verdict = judgeObject({ ...file, size, md5, madeAt }, found);
    if (verdict === 'arrived') return true;
    if (verdict === 'other') return false;
  }
  const preserve = found && (await readKept(client, { bucketName, key }, found));
  const { IfMatch: ifMatch, IfNoneMatch: ifNoneMatch } = conditionToReplace(found);
  const stop = new AbortController();
  const result = await services.transfers.uploads.uploadOverseen(
    {
      ...{ bucketName, s3Key: key, filePath, owner },
      overseer: {
        onProgress() {},
        // The file waits here as well as there, and the user hears why.
        onWaiting: () => stop.abort(),
      },
    },
    {
      ...{ hasWebsiteHosting: false, preserve, ifMatch, ifNoneMatch, looksFirst: !found },
      contentType: preserve?.contentType,
      metadata: file.modTime ? { mtime: notedTime(file.modTime) } : undefined,
      decidedOn: { size, mtimeMs },
    },
    AbortSignal.any([signal, stop.signal]),
  );
  if (result.success) return true;
  if (result.preconditionFailed) return false;
  signal.throwIfAborted();
  if (stop.signal.aborted) throw new Error('The server cannot be reached, or the sign-in has expired.');
  throw codedError(result.code ?? 'UploadFailed', result.error ?? 'Upload failed');
}

/** What the object that is replaced has beside its content, without what was noted about that. */
async function readKept(
  client: ReturnType<typeof holdClient>,
  address: { bucketName: string; key: string },
  found: ObjectHead,
) {
  const { preserve } = await readReplaced(client, address, { found, mayLoseTags: true });
  const { mtime: _, md5chksum: __, ...metadata } = preserve.metadata ?? {};
  return { ...preserve, metadata };
}

const isEncrypted = ({ fsName }: CachedFile) => /^crypt(\{[^}]*\})?$/.test(fsName);

/** A file's path below the drive's folder. Fails for one that the bucket would have elsewhere. */
function pathBelow({ manifest: { bucket, prefix } }: UnsentOrder, file: CachedFile): string {
  const { fsName, remotePath } = file;
  const place = isEncrypted(file) ? '' : prefix ? `${bucket}/${prefix}/` : `${bucket}/`;
  const isOwn = isEncrypted(file) || /^:s3(\{[^}]*\})?$/.test(fsName);
  const path = remotePath.slice(place.length);
  const isNamed = path.split('/').every((name) => !['', '.', '..'].includes(name));
  if (isOwn && remotePath.startsWith(place) && isNamed && !hasControlCharacters(path)) return path;
  throw new Error('Its name cannot be used in a bucket.');
}

async function md5Of(path: string): Promise<string> {
  const digest = createHash('md5');
  await pipeline(createReadStream(path), digest);
  return digest.digest('hex');
}

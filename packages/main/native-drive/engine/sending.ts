import type { S3Client } from '@aws-sdk/client-s3';
import { determineUploadConcurrency } from '@corvane/bridge/transfers/uploadConcurrency.ts';
import mime from 'mime';
import { withTransientRetry } from '../../async/transientRetry.ts';
import { codedError } from '../../errors/codedError.ts';
import { hasOutdatedNotes } from '../../s3/copying/contentChecks.ts';
import { plainMd5FromETag } from '../../s3/eTags.ts';
import type { ObjectHead } from '../../s3/findObject.ts';
import { readReplaced } from '../../s3/readReplaced.ts';
import { conditionToReplace } from '../../s3/writeOnCondition.ts';
import { largestWhole, SOURCE_SHA_METADATA } from '../../transfers/index.ts';
import type { DriveItem } from '../items/item.ts';
import { fileId, nameOf } from '../items/itemIds.ts';
import { DriveError, toDriveError } from './driveError.ts';
import type { OpenDrive } from './openDrive.ts';
import { head, itemFromHead } from './reading.ts';
import type { UploadSource } from './uploadSource.ts';

export type OnProgress = (uploaded: number, total: number) => void;

export interface Sending {
  drive: OpenDrive;
  client: S3Client;
  source: UploadSource;
  onProgress?: OnProgress | undefined;
}

/** In milliseconds: so long an upload waits for the network. The operating system keeps the file and tries again. */
const longestWait = 15_000;

/**
 * Uploads a file, in the place of what was `found` there or where nothing was. Answers the new item, or nothing when there is
 * something else by now: nothing is replaced then.
 */
export async function send(
  { drive, client, source, onProgress }: Sending,
  relativeKey: string,
  found?: ObjectHead,
): Promise<DriveItem | undefined> {
  const { bucketName, key } = drive.placeOf(relativeKey);
  const { path: filePath, size, mtimeMs, md5 } = source;
  // Such a server may overlook the condition, or say so only after all was sent.
  const looksFirst = client.config.isCustomEndpoint === true;
  if (looksFirst && !found && size > largestWhole && (await head(drive, client, relativeKey)))
    return undefined;
  const replaced =
    found &&
    (await withTransientRetry(() =>
      readReplaced(() => client, { bucketName, key }, { found, mayLoseTags: true }),
    ).catch((error) => {
      throw toDriveError(error, 'checking the file');
    }));
  drive.checkIdentity();
  const owner = drive.services.identity.currentOwner()!;
  const patience = endAfterWaiting(drive.signal);
  const { IfMatch: ifMatch, IfNoneMatch: ifNoneMatch } = conditionToReplace(found);
  const contentType = replaced?.preserve.contentType ?? mime.getType(key) ?? 'application/octet-stream';
  const result = await drive.services.transfers.uploads
    .uploadOverseen(
      {
        ...{ bucketName, s3Key: key, filePath, owner },
        overseer: {
          onWaiting: patience.onWaiting,
          onProgress(uploaded) {
            patience.goOn();
            onProgress?.(Math.min(uploaded, size), size);
          },
        },
      },
      {
        ...{ ifMatch, ifNoneMatch, contentType, preserve: replaced?.preserve },
        hasWebsiteHosting: false,
        looksFirst,
        decidedOn: { size, mtimeMs, md5 },
      },
      patience.signal,
    )
    .catch((error) => {
      throw toDriveError(patience.hasEnded() ? codedError('ENETUNREACH', 'No network.') : error, 'uploading');
    });
  if (result.preconditionFailed) return undefined;
  if (result.code === 'SourceChanged')
    throw new DriveError(
      'BAD_REQUEST',
      'The local file changed while it was being uploaded; it will be retried.',
    );
  if (!result.success) {
    const code = patience.hasEnded()
      ? 'ENETUNREACH'
      : (result.code ?? (result.paused ? 'NotLoggedIn' : 'UploadFailed'));
    throw toDriveError(codedError(code, result.error ?? 'The upload has failed.'), 'uploading');
  }
  drive.counters.putRequests += countRequests(size);
  drive.counters.bytesUploaded += size;
  onProgress?.(size, size);
  if (replaced) await tellWhatIsLost(drive, relativeKey, replaced);
  return await itemOf({ drive, client, source }, relativeKey, result.etag);
}

/** The operating system compares its next save with what is answered here: never with somebody else's newer object. */
async function itemOf(
  { drive, client, source }: Sending,
  relativeKey: string,
  eTag: string | undefined,
): Promise<DriveItem> {
  const id = fileId(relativeKey);
  const now = await head(drive, client, relativeKey).catch(() => undefined);
  if (now && (hasContent(now, source) || !eTag)) return itemFromHead(id, now);
  const own = { ETag: eTag, ContentLength: source.size, LastModified: drive.now };
  return itemFromHead(id, { ...own, $metadata: {} });
}

/** Whether an object surely has the content of a file, perhaps from a try whose answer was lost. */
export function hasContent(found: ObjectHead, { size, md5, sha256 }: UploadSource): boolean {
  if (found.ContentLength !== size) return false;
  if (plainMd5FromETag(found.ETag) === md5) return true;
  return found.Metadata?.[SOURCE_SHA_METADATA] === sha256 && !hasOutdatedNotes(found);
}

async function tellWhatIsLost(
  drive: OpenDrive,
  relativeKey: string,
  { lacksTags, lostAccess }: Awaited<ReturnType<typeof readReplaced>>,
): Promise<void> {
  const tags =
    lacksTags && 'It was saved without its tags, which your role may not read (s3:GetObjectTagging).';
  const message = [tags, await lostAccess().catch(() => undefined)].filter(Boolean).join(' ');
  if (!message) return;
  drive.noteIssue({ action: 'Save', name: nameOf(fileId(relativeKey)), code: 'ACCESS_DENIED', message });
}

/** Ends an upload that waits for the network or for a sign-in: it would go on for an hour. */
function endAfterWaiting(end: AbortSignal) {
  const wait = new AbortController();
  let since: number | undefined;
  return {
    signal: AbortSignal.any([end, wait.signal]),
    hasEnded: () => wait.signal.aborted,
    goOn() {
      since = undefined;
    },
    onWaiting() {
      since ??= performance.now();
      if (performance.now() - since > longestWait) wait.abort();
    },
  };
}

function countRequests(size: number): number {
  return size > largestWhole ? Math.ceil(size / determineUploadConcurrency(size).partSize) + 2 : 1;
}

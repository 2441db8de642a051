import { hasCode, isFailedCondition, isOffline } from '../../errors/awsErrors.ts';
import { codedError } from '../../errors/codedError.ts';
import type { ObjectHead } from '../../s3/findObject.ts';
import type { PreserveSet } from '../../s3/preserveSet.ts';
import { readReplaced } from '../../s3/readReplaced.ts';
import { hasOwnVersion, keepNullVersion } from '../../s3/versioning.ts';
import { conditionToReplace } from '../../s3/writeOnCondition.ts';
import {
  largestWhole,
  MultipartSourceChangedError,
  MultipartStoppedError,
  mayBeRefusedForAcl,
} from '../../transfers/index.ts';
import type { PlannedUpload } from '../plan/planPush.ts';
import { isStillSynced } from './objectIdentity.ts';
import { FileChangedError, keyOf, type RunScope, type StepControl, untilStopped } from './step.ts';
import { contentTypeOf, syncMetadata, typeAfterMove } from './syncMetadata.ts';
import { type LargeUpload, uploadInParts } from './uploadInParts.ts';
import { createServerWait } from './waitForServer.ts';

/** `refused`: there is another object now. `paused`: the sign-in or the network has ended before it was sent. */
export type Sending = { kind: 'sent'; eTag: string | undefined } | { kind: 'refused' | 'paused' };

/** Writes a file to its place, unless somebody has changed what was found there. All but the content of that is kept. */
export async function sendFile(
  scope: RunScope,
  upload: PlannedUpload,
  found: ObjectHead | undefined,
  control: StepControl,
  { looksFirst = false } = {},
): Promise<Sending> {
  const { client, profile, bucket } = scope;
  const address = { bucketName: profile.bucketName, key: keyOf(scope, upload.relPath) };
  const { signal } = control;
  const replaced = await untilStopped(
    signal,
    found && readReplaced(() => client, address, { readAcl: bucket.readAcl, found }),
  );
  const preserve = replaced?.preserve ?? (await untilStopped(signal, readFormer(scope, upload)));
  // The upload would take the place of an older version.
  if (
    (!found || hasOwnVersion(found)) &&
    (await untilStopped(signal, bucket.isSuspended(client, profile.bucketName)))
  )
    await untilStopped(signal, keepNullVersion(client, address));
  const details = {
    metadata: await syncMetadata(scope, upload),
    preserve: preserve && withoutMode(preserve),
    isPublic: await untilStopped(signal, !found && bucket.hostsWebsite(client, profile.bucketName)),
  };
  // What a file in parts has sent outlives the run.
  const send = upload.size > largestWhole ? sendLarge : sendSmall;
  const sending = await send(scope, upload, { ...details, found, looksFirst }, control).catch((error) => {
    const hasChanged =
      error instanceof MultipartSourceChangedError || hasCode(error, 'SourceChanged', 'ENOENT');
    throw hasChanged ? new FileChangedError({ cause: error }) : error;
  });
  const lostAccess = sending.kind === 'sent' && (await replaced?.lostAccess());
  if (lostAccess) throw new Error(`It was uploaded. ${lostAccess}`);
  return sending;
}

/** What the object of a file has that was moved, and could not be moved in the bucket. */
async function readFormer(
  scope: RunScope,
  { relPath, movedFrom }: PlannedUpload,
): Promise<PreserveSet | undefined> {
  if (!movedFrom) return undefined;
  const { client, profile, bucket } = scope;
  const address = { bucketName: profile.bucketName, key: keyOf(scope, movedFrom.relPath) };
  try {
    const { head, preserve } = await readReplaced(() => client, address, bucket);
    if (!isStillSynced(head, movedFrom.cached)) return undefined;
    return { ...preserve, contentType: typeAfterMove(preserve.contentType, movedFrom.relPath, relPath) };
  } catch {
    // It is gone, or this may have been why it could not be moved.
    return undefined;
  }
}

interface Details {
  found: ObjectHead | undefined;
  metadata: Record<string, string>;
  preserve: PreserveSet | undefined;
  isPublic: boolean;
  /** It is only a guess that nothing is there. */
  looksFirst: boolean;
}

async function sendSmall(
  scope: RunScope,
  { relPath, absolutePath, size, mtimeMs, md5 }: PlannedUpload,
  { found, metadata, preserve, isPublic, looksFirst }: Details,
  { signal, onProgress }: StepControl,
): Promise<Sending> {
  const { profile, owner, services } = scope;
  const { IfMatch: ifMatch, IfNoneMatch: ifNoneMatch } = conditionToReplace(found);
  const waitForServer = createServerWait(scope, signal);
  const result = await services.transfers.uploads.uploadOverseen(
    {
      bucketName: profile.bucketName,
      s3Key: keyOf(scope, relPath),
      filePath: absolutePath,
      owner,
      knownSize: Promise.resolve(size),
      overseer: { onProgress, onOffline: () => void waitForServer().catch(() => {}) },
    },
    {
      ...{ ifMatch, ifNoneMatch, metadata, preserve, looksFirst },
      contentType: preserve?.contentType,
      hasWebsiteHosting: isPublic,
      decidedOn: { size, mtimeMs, md5 },
      bandwidthLimitBps: profile.bandwidthLimitBps,
    },
    signal,
  );
  if (result.success) return { kind: 'sent', eTag: result.etag };
  signal.throwIfAborted();
  if (result.manuallyCanceled) throw new MultipartStoppedError('cancel');
  if (result.preconditionFailed) return { kind: 'refused' };
  const failure = codedError(result.code ?? 'UploadFailed', result.error ?? 'Upload failed');
  if (result.paused || isOffline(failure)) return { kind: 'paused' };
  throw failure;
}

async function sendLarge(
  scope: RunScope,
  upload: PlannedUpload,
  { found, metadata, preserve, isPublic }: Details,
  control: StepControl,
): Promise<Sending> {
  const large: LargeUpload = {
    ...{ upload, metadata, preserve },
    condition: conditionToReplace(found),
    contentType: preserve?.contentType ?? contentTypeOf(upload.relPath),
  };
  const publicly = { ...large, preserve: { acl: { ACL: 'public-read' } } } as const;
  try {
    const eTag = isPublic
      ? await uploadInParts(scope, publicly, control).catch((error) => {
          if (!mayBeRefusedForAcl(error)) throw error;
          return uploadInParts(scope, large, control);
        })
      : await uploadInParts(scope, large, control);
    return { kind: 'sent', eTag };
  } catch (error) {
    if (isFailedCondition(error)) return { kind: 'refused' };
    throw error;
  }
}

/** What may be done with the file is noted anew, or no more. */
function withoutMode({ metadata, ...preserve }: PreserveSet): PreserveSet {
  const { 'posix-mode': _, ...kept } = metadata ?? {};
  return { ...preserve, metadata: kept };
}

import { hasCode, isFailedCondition } from '../../errors/awsErrors.ts';
import type { ObjectHead } from '../../s3/findObject.ts';
import type { PreserveSet } from '../../s3/preserveSet.ts';
import { readReplaced } from '../../s3/readReplaced.ts';
import { hasOwnVersion, keepNullVersion } from '../../s3/versioning.ts';
import { conditionToReplace } from '../../s3/writeOnCondition.ts';
import { largestWhole, MultipartSourceChangedError } from '../../transfers/index.ts';
import type { PlannedUpload } from '../plan/planPush.ts';
import type { LargeUpload } from './largeUpload.ts';
import { isStillSynced } from './objectIdentity.ts';
import { type Sending, sendOnce } from './sendOnce.ts';
import { FileChangedError, keyOf, type RunScope, type StepControl, untilStopped } from './step.ts';
import { contentTypeOf, syncMetadata, typeAfterMove } from './syncMetadata.ts';
import { uploadInParts } from './uploadInParts.ts';
import { createServerWait } from './waitForServer.ts';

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
    const hasChanged = error instanceof MultipartSourceChangedError || hasCode(error, 'ENOENT');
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
  upload: PlannedUpload,
  { found, metadata, preserve, isPublic, looksFirst }: Details,
  control: StepControl,
): Promise<Sending> {
  const { size, mtimeMs, md5 } = upload;
  const { IfMatch: ifMatch, IfNoneMatch: ifNoneMatch } = conditionToReplace(found);
  const options = {
    ...{ ifMatch, ifNoneMatch, metadata, preserve, looksFirst },
    contentType: preserve?.contentType,
    hasWebsiteHosting: isPublic,
    decidedOn: { size, mtimeMs, md5 },
  };
  const waitForServer = createServerWait(scope, control.signal);
  return await sendOnce(scope, { file: upload, options, waitForServer }, control);
}

async function sendLarge(
  scope: RunScope,
  upload: PlannedUpload,
  { found, metadata, preserve, isPublic }: Details,
  control: StepControl,
): Promise<Sending> {
  const large: LargeUpload = {
    ...{ upload, metadata, preserve, isPublic },
    condition: conditionToReplace(found),
    contentType: preserve?.contentType ?? contentTypeOf(upload.relPath),
  };
  try {
    return { kind: 'sent', eTag: await uploadInParts(scope, large, control) };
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

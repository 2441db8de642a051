import type { S3Client } from '@aws-sdk/client-s3';
import type { Owner } from '@corvane/bridge/connections/owner.ts';
import type { EditSession, FileContent } from '@corvane/bridge/edit-in-place/editSession.ts';
import type { UploadResult } from '@corvane/bridge/transfers/uploads.ts';
import { withTransientRetry } from '../../async/transientRetry.ts';
import { lastingClient, uninterrupted } from '../../connections/index.ts';
import { hasCode } from '../../errors/awsErrors.ts';
import { codedError } from '../../errors/codedError.ts';
import { messageOf } from '../../errors/messageOf.ts';
import { hasOutdatedNotes } from '../../s3/copying/contentChecks.ts';
import { bareETag } from '../../s3/eTags.ts';
import { findObject, type ObjectHead } from '../../s3/findObject.ts';
import { readReplaced } from '../../s3/readReplaced.ts';
import { conditionToReplace } from '../../s3/writeOnCondition.ts';
import { knownPackingOf } from '../../text/packing.ts';
import { SOURCE_SHA_METADATA } from '../../transfers/index.ts';
import { activeProfile } from '../../workbench/index.ts';
import type { EditedObject } from './editedObject.ts';
import { readContent } from './fileContent.ts';
import { notesOn } from './notesOn.ts';
import { packCopy } from './packedCopy.ts';
import { refuseCutOff } from './refuseCutOff.ts';

interface SaveOrder {
  action?: 'save' | 'overwrite' | 'save-copy';
  /** The ETag of the object that the user wants to replace, or null for none. Otherwise the session's own one is meant. */
  replaces?: string | null;
}

const operations = {
  save: 'editInPlace:save',
  overwrite: 'editInPlace:overwrite',
  'save-copy': 'editInPlace:saveCopy',
};

/** So often a save is tried when something comes in between. */
const mostTries = 3;

/** Brings the local file to the bucket, unless somebody else has changed the object. The session tells how that has ended. */
export async function saveEdit(edit: EditedObject, order: SaveOrder = {}): Promise<void> {
  const { signal } = edit;
  try {
    for (let tries = 1; ; tries++) {
      const obstacle = await uninterrupted(() => trySaving(edit, order, signal));
      if (obstacle === undefined) return;
      if (tries === mostTries) throw new Error(obstacle);
    }
  } catch (error) {
    edit.note({ pendingChange: true, waiting: undefined }, 'changed');
    // Whoever has ended it knows.
    if (signal.aborted) return;
    const text = messageOf(error);
    audit(edit, order, 'failed', text);
    edit.fail(hasCode(error, 'NotSent') ? text : `Couldn't upload the saved file: ${text}`);
  }
}

/** Answers what came in between when a save is to be retried. */
async function trySaving(
  edit: EditedObject,
  order: SaveOrder,
  signal: AbortSignal,
): Promise<string | undefined> {
  const { services, owner } = edit;
  signal.throwIfAborted();
  if (!owner) {
    edit.pause();
    return undefined;
  }
  const { workbench } = services;
  const guard = workbench.profiles.check(activeProfile(workbench), 'editInPlace:upload', edit.address);
  if (!guard.allowed) throw codedError('NotSent', guard.error);
  const content = await readContent(edit.record.localPath);
  await refuseCutOff(edit, content);
  const client = lastingClient(services, {
    signal,
    onWaiting: (waiting) => edit.note({ waiting }, 'changed'),
  });
  const { bucket, key } = edit.record;
  // The connections of a computer that has slept are dead.
  const patience = { maxAttempts: mostTries, signal };
  const found = await withTransientRetry(() => findObject(client, bucket, key), patience).catch((error) => {
    throw codedError('NotSent', `Couldn't check the object before uploading: ${messageOf(error)}`);
  });
  if (found && isOwnSave(found, edit.record.inFlight)) {
    const isOfNow = edit.record.status === 'uploading';
    adoptSave(edit, found);
    if (edit.record.synced?.sha256 === content.sha256) {
      audit(edit, order, 'success', 'An interrupted save was found on S3; nothing was uploaded again.');
      const message =
        'Your last save had already reached S3 before Corvane closed; nothing needed uploading.';
      const status = statusAfterSave(edit);
      edit.note({ status, pendingChange: false }, 'uploaded', isOfNow ? undefined : message);
      return undefined;
    }
  } else if (found && order.replaces === undefined && isUndone(edit, content)) {
    edit.note(
      { status: statusAfterSave(edit), pendingChange: false, lastError: undefined, inFlight: undefined },
      'changed',
    );
    return undefined;
  } else if (!isExpected(edit, found, order)) {
    audit(edit, order, 'blocked', 'Not uploaded: the object changed on S3 (conflict).');
    enterConflict(edit, found);
    return undefined;
  }
  return await send(edit, order, { client, owner, found, content, signal });
}

interface Sending {
  client: S3Client;
  owner: Owner;
  found: ObjectHead | undefined;
  content: Required<FileContent>;
  signal: AbortSignal;
}

async function send(
  edit: EditedObject,
  order: SaveOrder,
  { client, owner, found, content, signal }: Sending,
): Promise<string | undefined> {
  const { services, record } = edit;
  const { id: sessionId, bucket: bucketName, key: s3Key, localPath: filePath, region } = record;
  // What others have set since the object was opened stays, too.
  const replaced =
    found && (await readReplaced(() => client, { bucketName, key: s3Key }, { found, mayLoseTags: true }));
  const preserve = replaced?.preserve ?? record.preserve ?? {};
  const notes = replaced ? notesOn(replaced) : record.notes;
  // Who may not read the access rights goes on without: a look at them that was ended does not fail.
  signal.throwIfAborted();
  const packing = record.isUnpacked ? knownPackingOf(preserve.contentEncoding) : undefined;
  await using packed = packing ? await packCopy(filePath, packing, content) : undefined;
  if (packing && !packed) return afterFailure(edit, order, changedMeanwhile);
  const sent = packed?.content ?? content;
  const inFlight = packed ? { ...content, stored: { sha256: sent.sha256, size: sent.size } } : content;
  edit.note(
    { status: 'uploading', pendingChange: false, lastError: undefined, inFlight, preserve, notes },
    'uploading',
  );
  const { IfMatch: ifMatch, IfNoneMatch: ifNoneMatch } = conditionToReplace(found);
  const { size, mtimeMs } = sent;
  const result = await services.transfers.uploads.uploadEdit(
    {
      ...{ bucketName, s3Key, filePath: packed?.path ?? filePath, region, owner },
      editInPlace: { sessionId, identity: owner.identity },
    },
    { contentType: preserve.contentType, preserve, ifMatch, ifNoneMatch, decidedOn: { size, mtimeMs } },
    signal,
  );
  if (!result.success) return afterFailure(edit, order, result);

  const { etag = '', versionId } = result;
  const news = notes?.filter((note) => !record.notes?.includes(note)) ?? [];
  const lostAccess = await replaced?.lostAccess();
  audit(edit, order, 'success', `ETag ${bareETag(etag)}${versionId ? `, version ${versionId}` : ''}`);
  edit.note(
    {
      ...{ status: statusAfterSave(edit), etag: bareETag(etag), versionId, size, synced: content },
      // Without an ETag, the next look at the object tells that it is this one.
      inFlight: etag ? undefined : inFlight,
      ...{ cutOff: undefined, expectAbsent: undefined, replacedEtag: found && bareETag(found.ETag) },
      pendingChange: false,
      uploadCount: record.uploadCount + 1,
      lastUploadedAt: new Date().toISOString(),
    },
    'uploaded',
    [lostAccess, ...news].filter(Boolean).join(' '),
  );
  return undefined;
}

const changedMeanwhile = {
  success: false,
  code: 'SourceChanged',
  error: 'The file was saved again while it was read.',
};

function afterFailure(
  edit: EditedObject,
  order: SaveOrder,
  result: Omit<UploadResult, 's3Key'>,
): string | undefined {
  const { error = 'Upload failed', code, preconditionFailed, identityChanged, paused } = result;
  if (identityChanged || !edit.owner) {
    audit(edit, order, 'failed', 'Not uploaded: the signed-in identity changed.');
    edit.pause();
    return undefined;
  }
  if (code === 'SourceChanged' && edit.isWatched) {
    // The newer save is on its way here already.
    edit.note({ status: 'watching', pendingChange: true }, 'changed');
    return undefined;
  }
  // The next look tells who has changed the object, and waits for a sign-in that has expired. At the end of the program,
  // where nothing is watched any more, there is none.
  if (preconditionFailed || code === 'SourceChanged' || (paused && edit.isWatched)) return error;
  throw new Error(error);
}

/** Who has paused it meanwhile, or has only asked for this one save, is not overruled. */
export function statusAfterSave({ record, isWatched }: EditedObject): 'paused' | 'watching' {
  return record.status === 'paused' || !isWatched ? 'paused' : 'watching';
}

/** Whether the object is what the session has sent last, of which nobody has heard. */
function isOwnSave(found: ObjectHead, inFlight: EditSession['inFlight']): boolean {
  const sent = inFlight?.stored ?? inFlight;
  if (!sent || found.ContentLength !== sent.size) return false;
  return found.Metadata?.[SOURCE_SHA_METADATA] === sent.sha256 && !hasOutdatedNotes(found);
}

function adoptSave(edit: EditedObject, { ETag, VersionId, ContentLength }: ObjectHead): void {
  const { inFlight, uploadCount } = edit.record;
  edit.note(
    {
      ...{ etag: bareETag(ETag), versionId: VersionId, size: ContentLength, synced: inFlight },
      ...{ inFlight: undefined, expectAbsent: undefined, conflict: undefined },
      ...{ uploadCount: uploadCount + 1, lastUploadedAt: new Date().toISOString() },
    },
    'changed',
  );
}

/** Whether the user has gone back to what was there before a save that did not arrive. */
function isUndone({ record: { synced, expectAbsent } }: EditedObject, { sha256 }: FileContent): boolean {
  return !expectAbsent && synced?.sha256 === sha256;
}

function isExpected(
  { record: { etag, expectAbsent } }: EditedObject,
  found: ObjectHead | undefined,
  { replaces = expectAbsent ? null : etag }: SaveOrder,
): boolean {
  return (found ? bareETag(found.ETag) : null) === replaces;
}

function enterConflict(edit: EditedObject, found: ObjectHead | undefined): void {
  const conflict = {
    localEtag: edit.record.etag,
    remoteEtag: found ? bareETag(found.ETag) : null,
    ...(found?.LastModified && { remoteLastModified: found.LastModified.toISOString() }),
    ...(found?.ContentLength !== undefined && { remoteSize: found.ContentLength }),
    detectedAt: new Date().toISOString(),
  };
  edit.note({ status: 'conflict', pendingChange: true, conflict }, 'conflict');
}

function audit(
  { services: { workbench }, address, record }: EditedObject,
  { action = 'save' }: SaveOrder,
  status: 'success' | 'failed' | 'blocked',
  detail: string,
): void {
  const profile = record.profile || 'active profile';
  const operation = operations[action];
  workbench.audit.append({ profile, operation, resource: address, status, detail: detail.slice(0, 500) });
}

/*
 * Brings an object to its local file and fills the session's record with what later saves need.
 * The head decides whether the object can be edited at all; after that, what saves must preserve
 * is read, and the content is fetched. The record is filled in two steps around the download,
 * because `download` takes the size from the record. Each download that starts also has an entry
 * in the transfer journal, which is closed as completed, canceled or failed. Failures get a code
 * and a sentence, and those after the first checks share one code.
 */
import { dirname } from 'node:path';
import { EDIT_IN_PLACE_MAX_BYTES } from '@corvane/bridge/edit-in-place/fileTypes.ts';
import { holdClient } from '../../connections/index.ts';
import { isMissing } from '../../errors/awsErrors.ts';
import { codedError } from '../../errors/codedError.ts';
import { messageOf } from '../../errors/messageOf.ts';
import { bareETag } from '../../s3/eTags.ts';
import { headObject, type ObjectHead } from '../../s3/findObject.ts';
import { readReplaced } from '../../s3/readReplaced.ts';
import { isObjectArchived } from '../../s3/restoreHeader.ts';
import { createTransferId } from '../../transfers/index.ts';
import type { EditedObject } from './editedObject.ts';
import { makeEditFolder } from './editFolder.ts';
import { fetchObject } from './fetchObject.ts';
import { lookOf } from './fileWatch.ts';
import { notesOn } from './notesOn.ts';

/** In milliseconds. */
const tellInterval = 250;
/**
 * In milliseconds, too. It is looked at only when `tellInterval` has passed as well.
 */
const journalInterval = 1000;

/** Brings an object to its local file. Fails with a code, and a sentence for the user. */
export async function openObject(edit: EditedObject): Promise<void> {
  const { bucket: bucketName, key } = edit.record;
  const client = holdClient(edit.services);
  // This catch covers the head request alone, so that a missing object is told apart from one that
  // can't be read.
  const head = await headObject(client(), bucketName, key).catch((error) => {
    throw isMissing(error)
      ? codedError('NOT_FOUND', 'The object no longer exists.')
      : codedError('HEAD_FAILED', `Couldn't read the object: ${messageOf(error)}`);
  });
  if (isObjectArchived(head)) {
    throw codedError('ARCHIVED', 'This object is archived (Glacier). Restore it first, then edit it.');
  }
  // A head without a length counts as 0 bytes and passes the limit, as does an object of exactly
  // the largest size.
  const { ContentLength: size = 0 } = head;
  if (size > EDIT_IN_PLACE_MAX_BYTES) {
    throw codedError('TOO_LARGE', "Objects over 1 GB can't be edited in place. Download it instead.");
  }
  try {
    // The head is handed on as `found`. Tags that can't be read do not stop the opening: they
    // become a sentence in the notes.
    const replaced = await readReplaced(client, { bucketName, key }, { found: head, mayLoseTags: true });
    const { preserve } = replaced;
    const notes = notesOn(replaced);
    // This has to come before the download, which reads `size` from the record for its journal
    // entry.
    edit.note({ etag: bareETag(head.ETag), versionId: head.VersionId, size, preserve, notes }, 'downloading');
    const isUnpacked = await download(edit, head);
    // Looked at only after the fetch, so that it describes the finished local file. A later save
    // with the same hash counts as unchanged.
    const synced = await lookOf(edit.record.localPath);
    edit.note({ synced, isUnpacked, downloadedBytes: undefined }, 'downloading');
  } catch (error) {
    throw codedError('DOWNLOAD_FAILED', `Couldn't download the object: ${messageOf(error)}`);
  }
}

async function download(edit: EditedObject, head: ObjectHead): Promise<boolean> {
  const { services, record } = edit;
  const { id: editSessionId, bucket, key, region, localPath, size } = record;
  const { transferJournal } = services;
  const transferId = createTransferId('download', bucket, key);
  transferJournal.recordTransfer({
    ...{ id: transferId, direction: 'download', status: 'active', bucket, key, region, ...edit.owner },
    ...{ localPath, totalBytes: size, resumable: false, origin: 'edit-in-place', editSessionId },
  });
  // The first bytes are told at once, as `told` lies infinitely far back. The journal waits a full
  // interval, since its entry has just been written.
  let downloadedBytes = 0;
  let told = Number.NEGATIVE_INFINITY;
  let recorded = performance.now();
  const onBytes = (length: number) => {
    downloadedBytes += length;
    const now = performance.now();
    // Bytes are counted before this return, so none are lost to it. With a chunk every 100 ms from
    // 0 on, progress is told at 0, 300, 600, 900 and 1200 ms, and the journal is updated first at
    // 1200.
    if (now - told < tellInterval) return;
    told = now;
    edit.progress(downloadedBytes);
    if (now - recorded < journalInterval) return;
    recorded = now;
    transferJournal.updateTransfer(transferId, { transferredBytes: downloadedBytes });
  };
  const completedAt = () => new Date().toISOString();
  try {
    await makeEditFolder(dirname(localPath));
    const isUnpacked = await fetchObject(edit, head, localPath, onBytes);
    // Writes the full size, as the last chunks may have come within an interval and not been
    // recorded.
    transferJournal.updateTransfer(transferId, {
      ...{ status: 'completed', transferredBytes: size, completedAt: completedAt() },
    });
    return isUnpacked;
  } catch (error) {
    // Only the signal tells a canceled download from a failed one; the error is passed on in both
    // cases.
    transferJournal.updateTransfer(transferId, {
      ...{ status: edit.signal.aborted ? 'canceled' : 'failed', completedAt: completedAt() },
      error: messageOf(error),
    });
    throw error;
  }
}

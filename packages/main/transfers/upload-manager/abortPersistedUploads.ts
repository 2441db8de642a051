import type { S3Client } from '@aws-sdk/client-s3';
import { inLanes } from '../../async/inLanes.ts';
import { withinTime } from '../../async/withinTime.ts';
import { messageOf } from '../../errors/messageOf.ts';
import { abortMultipartUpload } from '../multipart/abortMultipartUpload.ts';
import type { ResumeJournal } from '../resume-journal/resumeJournal.ts';
import type { UploadStateEntry } from '../resume-journal/uploadStateEntry.ts';

interface AbortOptions {
  journal: ResumeJournal;
  /** The session's client for a Region, or for the current one. */
  getClient(region: string | undefined): S3Client;
  /** How long throwing away all uploads may take, in milliseconds. */
  timeout: number;
}

interface ChosenUpload {
  stateKey: string;
  row: UploadStateEntry;
  abort(): Promise<unknown>;
  /** Why the upload's parts may still be there. */
  cleanupError?: string;
}

const atOnce = 8;
const cancelled = { canceled: true, status: 'cleanup-required' } as const;

/**
 * Aborts the multipart uploads of the chosen rows and removes these. A row whose abort fails stays, marked, as nothing
 * else tells of parts that cost money; then this fails too. Other users of the journal do not wait for the server.
 */
export async function abortPersistedUploads(
  choose: (row: UploadStateEntry) => boolean,
  { journal, getClient, timeout }: AbortOptions,
): Promise<void> {
  const uploads = Object.entries(await journal.getUploadState())
    .filter(([, row]) => choose(row))
    .map(([stateKey, row]): ChosenUpload => ({ stateKey, row, abort: prepareAbort(row, getClient) }));
  if (uploads.length === 0) return;
  // Before anything else, so that nothing goes on with them when the program ends meanwhile. It fails on a full disk,
  // where the parts are to go all the same.
  await replaceRows(journal, uploads, ({ row }) => ({ ...row, ...cancelled })).catch(() => {});

  const end = Date.now() + timeout;
  await inLanes(atOnce, uploads, async (upload) => {
    try {
      await withinTime(upload.abort(), end - Date.now(), 'The server did not answer in time.');
    } catch (error) {
      upload.cleanupError = messageOf(error) || 'Failed to abort multipart upload';
    }
  });

  await replaceRows(journal, uploads, ({ row, cleanupError }) =>
    cleanupError === undefined ? undefined : { ...row, ...cancelled, cleanupError },
  );
  const failed = uploads.find(({ cleanupError }) => cleanupError !== undefined);
  if (failed) {
    throw new Error(`Could not clean up multipart upload for ${failed.row.s3Key}: ${failed.cleanupError}`);
  }
}

/** The client is taken at once: when the request is made, the session may be somebody else's. */
function prepareAbort(row: UploadStateEntry, getClient: AbortOptions['getClient']): ChosenUpload['abort'] {
  const { bucketName: bucket, s3Key: key, uploadId, region } = row;
  try {
    const client = getClient(region);
    return () => abortMultipartUpload({ client, bucket, key, uploadId });
  } catch (error) {
    return () => Promise.reject(error);
  }
}

/** Replaces or removes the rows that still stand for the same multipart upload. */
function replaceRows(
  journal: ResumeJournal,
  uploads: readonly ChosenUpload[],
  replacementOf: (upload: ChosenUpload) => UploadStateEntry | undefined,
): Promise<void> {
  return journal.editUploadState((rows) => {
    const current = uploads.filter(({ stateKey, row }) => rows[stateKey]?.uploadId === row.uploadId);
    for (const upload of current) {
      const replacement = replacementOf(upload);
      if (replacement) rows[upload.stateKey] = replacement;
      else delete rows[upload.stateKey];
    }
    return current.length > 0;
  });
}

import { AbortMultipartUploadCommand, type CompletedPart } from '@aws-sdk/client-s3';
import { isMissing } from '../../errors/awsErrors.ts';
import { messageOf } from '../../errors/messageOf.ts';
import { withS3CopyRetry } from '../../s3/copying/copyRetry.ts';
import type { TransferItem, TransferStep, UploadOfParts } from '../transferItem.ts';
import type { Side } from '../transferRun.ts';

/** A copy in parts that was begun, with what of it is there. */
export interface BegunUpload {
  upload: UploadOfParts;
  parts: CompletedPart[];
}

/** What the steps of an object, or of one of its versions, tell of an unfinished copy in parts. */
export function unfinishedUpload(steps: readonly TransferStep[]): BegunUpload | undefined {
  let begun: BegunUpload | undefined;
  for (const { s, upload, part } of steps) {
    if (upload) begun = { upload, parts: [] };
    else if (part) begun?.parts.push(part);
    else if (s === 'dropped' || s === 'copied') begun = undefined;
  }
  return begun;
}

/** The same of an object and of its versions, each with the version's id. */
export function unfinishedUploads(
  steps: readonly TransferStep[] = [],
): { v: TransferStep['v']; upload: UploadOfParts }[] {
  return [...new Set(steps.map((step) => step.v))].flatMap((v) => {
    const begun = unfinishedUpload(steps.filter((step) => step.v === v));
    return begun ? [{ v, upload: begun.upload }] : [];
  });
}

/** Deletes the parts of copies that were begun and not finished, as far as the steps tell. */
export async function dropUploads(
  destination: Side,
  { key, prior }: TransferItem,
  note: (step: TransferStep) => void,
): Promise<void> {
  for (const { v, upload } of unfinishedUploads(prior)) {
    await dropUpload(destination, upload);
    note({ k: key, v, s: 'dropped' });
  }
}

export async function dropUpload({ client, location }: Side, { id, key }: UploadOfParts): Promise<void> {
  const command = new AbortMultipartUploadCommand({ Bucket: location.bucket, Key: key, UploadId: id });
  try {
    await withS3CopyRetry(() => client.send(command));
  } catch (error) {
    if (isMissing(error)) return;
    const message = `Could not safely clean up multipart transfer ${key}: ${messageOf(error)}`;
    throw new Error(message, { cause: error });
  }
}

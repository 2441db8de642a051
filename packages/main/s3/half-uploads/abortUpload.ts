import { AbortMultipartUploadCommand, ListPartsCommand, type S3Client } from '@aws-sdk/client-s3';
import { attemptsOf, hasCode } from '../../errors/awsErrors.ts';
import { codedError } from '../../errors/codedError.ts';
import { findSource, type OwnedUploads } from './ownedUploads.ts';
import { type NamedUpload, uploadAddress } from './uploadAddress.ts';

/** Throws an upload in parts away, and fails with "OwnedUpload" when this program still needs it. */
export async function abortUpload(
  client: () => S3Client,
  upload: NamedUpload,
  owned: OwnedUploads,
): Promise<void> {
  const address = uploadAddress(upload);
  const hasParts = async () => {
    const { Parts = [] } = await client().send(new ListPartsCommand({ ...address, MaxParts: 1 }));
    return Parts.length > 0;
  };
  if (await findSource(owned, upload, hasParts))
    throw codedError(
      'OwnedUpload',
      'This upload is currently in progress in Corvane. Cancel it from the upload tray, or pass forceOwned=true to abort anyway.',
    );
  try {
    await client().send(new AbortMultipartUploadCommand(address));
  } catch (error) {
    // The first try has done it, and its answer was lost.
    if (!hasCode(error, 'NoSuchUpload') || attemptsOf(error) === 1) throw error;
  }
}

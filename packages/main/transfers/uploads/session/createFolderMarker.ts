import { PutObjectCommand, type S3Client } from '@aws-sdk/client-s3';
import { isFailedCondition } from '../../../errors/awsErrors.ts';
import { writeIfFree } from '../../../s3/writeIfFree.ts';
import { mayBeRefusedForAcl } from '../../upload-worker/run/failures.ts';

interface FolderMarker {
  bucketName: string;
  /** Ends in "/". */
  s3Key: string;
  hasWebsiteHosting?: boolean;
  metadata?: Record<string, string>;
}

/** Makes a folder visible in which there is nothing. One that is there already stays as it is. Answers whether it is new. */
export async function createFolderMarker(client: S3Client, marker: FolderMarker): Promise<boolean> {
  const { bucketName, s3Key, hasWebsiteHosting, metadata } = marker;
  try {
    await writeIfFree(client, bucketName, s3Key, (condition) =>
      client.send(
        new PutObjectCommand({
          Bucket: bucketName,
          Key: s3Key,
          Body: '',
          ContentLength: 0,
          Metadata: metadata,
          ...(hasWebsiteHosting && { ACL: 'public-read' }),
          ...condition,
        }),
      ),
    );
    return true;
  } catch (error) {
    if (isFailedCondition(error)) return false;
    if (!hasWebsiteHosting || !mayBeRefusedForAcl(error)) throw error;
    return await createFolderMarker(client, { ...marker, hasWebsiteHosting: false });
  }
}

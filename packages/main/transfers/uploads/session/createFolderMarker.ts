import { PutObjectCommand, type S3Client } from '@aws-sdk/client-s3';
import { isFailedCondition } from '../../../awsErrors.ts';
import { writeIfFree } from '../../../objects/index.ts';
import { mayBeRefusedForAcl } from '../../upload-worker/run/failures.ts';

export interface FolderMarker {
  bucketName: string;
  /** Ends in "/". */
  s3Key: string;
  hasWebsiteHosting: boolean;
}

/** Makes a folder visible in which there is nothing. One that is there already stays as it is. */
export async function createFolderMarker(
  client: S3Client,
  { bucketName, s3Key, hasWebsiteHosting }: FolderMarker,
): Promise<void> {
  try {
    await writeIfFree(client, bucketName, s3Key, (condition) =>
      client.send(
        new PutObjectCommand({
          Bucket: bucketName,
          Key: s3Key,
          Body: '',
          ContentLength: 0,
          ...(hasWebsiteHosting && { ACL: 'public-read' }),
          ...condition,
        }),
      ),
    );
  } catch (error) {
    if (isFailedCondition(error)) return;
    if (!hasWebsiteHosting || !mayBeRefusedForAcl(error)) throw error;
    await createFolderMarker(client, { bucketName, s3Key, hasWebsiteHosting: false });
  }
}

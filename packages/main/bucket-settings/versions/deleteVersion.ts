import { DeleteObjectCommand, type S3Client } from '@aws-sdk/client-s3';
import type { versionRequests } from '@corvane/bridge/bucket-settings/versions.ts';
import type { InputOf } from '@corvane/bridge/declare.ts';
import { isDefiniteRefusal } from '../../errors/awsErrors.ts';
import { codedError } from '../../errors/codedError.ts';
import { lookBeforeRepeating } from '../../s3/copying/lookBeforeRepeating.ts';
import { isSameETag } from '../../s3/eTags.ts';
import { headObject, type ObjectHead } from '../../s3/findObject.ts';

type Deletion = InputOf<typeof versionRequests.deleteObjectVersion>;

/** Deletes a version or a delete marker for good, unless something else has got its id since it was listed. */
export async function deleteVersion(client: () => S3Client, version: Deletion): Promise<void> {
  const { bucketName, key, versionId, eTag } = version;
  const command = new DeleteObjectCommand({ Bucket: bucketName, Key: key, VersionId: versionId });
  // While a bucket keeps no new versions, whatever is written gets this id. All others are given once.
  if (versionId === 'null' && eTag !== undefined) {
    const look = () => expectSameContent(client(), version);
    await look();
    command.middlewareStack.use(lookBeforeRepeating(look));
  }
  await client().send(command);
}

async function expectSameContent(
  client: S3Client,
  { bucketName, key, versionId, eTag }: Deletion,
): Promise<void> {
  let found: ObjectHead;
  try {
    found = await headObject(client, bucketName, key, versionId);
  } catch (error) {
    // A delete marker, nothing any more, or an object that only others may look at.
    if (isDefiniteRefusal(error)) return;
    throw error;
  }
  if (isSameETag(found.ETag, eTag)) return;
  throw codedError(
    'PreconditionFailed',
    'Somebody has written this object anew since it was listed. Nothing was deleted.',
  );
}

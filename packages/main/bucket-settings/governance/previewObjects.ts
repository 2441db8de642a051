import type { S3Client } from '@aws-sdk/client-s3';
import type {
  GovernancePreview,
  GovernanceTarget,
  GovernedObject,
} from '@corvane/bridge/bucket-settings/governance.ts';
import { changeEach } from '../../requests/changeEach.ts';
import { s3PartLimits } from '../../s3/copying/copyParts.ts';
import { readUserMetadata } from '../../s3/copying/userMetadata.ts';
import { headObject } from '../../s3/findObject.ts';
import { contentHeadersOf } from '../contentHeaders.ts';
import { describeUnread, type ObjectLocks, readLocks } from './objectLocks.ts';

const unlocked: ObjectLocks = { unread: [] };

/** Looks at each object, so that a change can be held to what the user has seen. */
export async function previewObjects(
  client: () => S3Client,
  bucketName: string,
  targets: GovernanceTarget[],
  lanes: number,
): Promise<GovernancePreview> {
  const objects: GovernedObject[] = [];
  const unread: ObjectLocks['unread'] = [];
  const { success, failed } = await changeEach(
    targets,
    { lanes, otherwise: 'Could not inspect object' },
    async ({ key, versionId }) => {
      const head = headObject(client(), bucketName, key, versionId);
      // Object Lock brings versions with it. A server without both may answer with the whole object when asked for a lock.
      const mayBeLocked = !client().config.isCustomEndpoint || (await head).VersionId;
      const version = { Bucket: bucketName, Key: key, VersionId: versionId };
      const locking = mayBeLocked ? readLocks(client(), version) : unlocked;
      // Also where that fails: no call goes on after the answer.
      const found = await head.finally(() => locking);
      const locks = await locking;
      unread.push(...locks.unread);
      const size = found.ContentLength ?? 0;
      objects.push({
        key,
        versionId: versionId ?? found.VersionId,
        eTag: found.ETag,
        size,
        metadata: readUserMetadata(found.Metadata),
        ...contentHeadersOf(found),
        legalHold: locks.legalHold,
        retention: locks.retention,
        eligibleForMetadataRewrite: size <= s3PartLimits.singleCopyLimit,
      });
    },
  );
  const warnings = describeUnread(unread);
  if (!objects.every((object) => object.eligibleForMetadataRewrite)) {
    warnings.unshift(
      'Objects larger than 5 GB require multipart copy and are excluded from metadata rewrites.',
    );
  }
  return { success, objects, failed, warnings };
}

import type { PrefixMovePlan } from '@corvane/bridge/objects/folderMovePlan.ts';
import type { BillableOperationRequest } from '../../cost/index.ts';
import { useChange } from '../../requests/index.ts';
import { formatCount, pluralizeCount } from '../../text/formatNumbers.ts';

/** Starts a reviewed move in the background, once its costs and permissions are accepted. */
export function useStartMove() {
  return useChange({
    request: ({ id, bucketName }: PrefixMovePlan) =>
      api.prefixMoveStart({ planId: id, confirm: true, bucketName }),
    reason: 'The move could not start.',
    name: 'Folder move',
    review: reviewOf,
  });
}

function reviewOf(plan: PrefixMovePlan): BillableOperationRequest {
  const { bucketName, sourcePrefix, destinationPrefix, versioning, requests } = plan;
  const keepsOriginals = versioning === 'Enabled' || versioning === 'Suspended';
  const count = plan.exact
    ? pluralizeCount(plan.objectCount, 'object')
    : `${formatCount(plan.objectCount)}+ objects`;
  return {
    operation: 's3-copy',
    resource: `s3://${bucketName}/${sourcePrefix} → s3://${bucketName}/${destinationPrefix}`,
    usage: { requestCount: requests.putClassRequests, ...(keepsOriginals && { bytes: plan.totalBytes }) },
    details: [
      `${count}: copy, verify, then delete each source (DELETE requests are free).`,
      `${formatCount(requests.getClassRequests)} HEAD/GET-class requests verify each copy.`,
      ...(keepsOriginals
        ? [
            'Versioning keeps the originals as noncurrent versions, so stored bytes are billed twice until they expire.',
          ]
        : []),
    ],
    permissions: [
      's3:ListBucket',
      's3:GetObject',
      's3:PutObject',
      's3:DeleteObject',
      's3:GetObjectTagging',
      's3:PutObjectTagging',
    ],
  };
}

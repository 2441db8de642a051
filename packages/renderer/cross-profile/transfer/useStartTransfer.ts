/*
 * Carries a checked transfer from its review to its start. The request and the result of its check
 * feed both steps: reviewOf turns them into the costs, details and permissions put to the user,
 * and the start call sends the request on with the destination the check reported. The change
 * touches the cached job lists, so that a started job can show up in them.
 */
import type { CrossProfilePreflightResult } from '@corvane/bridge/cross-profile/preflight.ts';
import type { CrossProfileTransferRequest } from '@corvane/bridge/cross-profile/transferJob.ts';
import { visibleName } from '@corvane/bridge/visibleText.ts';
import type { BillableOperationRequest } from '../../cost/index.ts';
import { useChange } from '../../requests/index.ts';
import { billingOf } from '../billingOf.ts';
import { nameProfiles } from '../nameProfiles.ts';
import { transferJobsKey } from '../useTransferJobs.ts';

/** A transfer that can begin, with what was found out before. */
export interface CheckedTransfer {
  request: CrossProfileTransferRequest;
  result: CrossProfilePreflightResult;
}

/** Starts a checked transfer in the background, once its costs and permissions are accepted. */
export function useStartTransfer() {
  return useChange({
    // A destination reported by the check is merged into a copy of the options: the others stay,
    // and the caller's request is not altered. Without one the request goes out as it is.
    request: ({ request, result: { reviewedDestination } }: CheckedTransfer) =>
      api.crossProfileTransferStart(
        reviewedDestination ? { ...request, options: { ...request.options, reviewedDestination } } : request,
      ),
    reason: 'Unknown error',
    name: 'Transfer',
    review: reviewOf,
    touches: () => [transferJobsKey],
  });
}

/** What the user is asked to accept. */
export function reviewOf({ request, result }: CheckedTransfer): BillableOperationRequest {
  const { operation, strategy, source, destination } = request;
  const { objectKey } = destination;
  const { firstKey, estimated } = result;
  const { objectCount } = estimated;
  // These permissions are used twice: they join the two for reading and writing, and having any of
  // them sets isOnlyQuestion.
  const { details, permissions } = deletionsOf(request);
  const billing = billingOf(request);
  return {
    ...billing,
    resource: `s3://${destination.bucket}/${objectKey ?? destination.prefix ?? ''}`,
    usage: { objectCount },
    details: [
      `${operation} from ${source.bucket} to ${destination.bucket}`,
      nameProfiles(request),
      `Transfer path: ${result.recommendedStrategy ?? strategy}`,
      ...(objectKey ? [`Exact destination key: ${visibleName(objectKey)}`] : []),
      ...(firstKey && !objectKey ? [`First object: ${visibleName(firstKey)}`] : []),
      details,
      // Copies that were not counted have no amount; a download counts as one.
      ...(billing.operation === 's3-download' && objectCount === undefined
        ? ['The objects have not been counted: the estimate is for each of them.']
        : []),
    ],
    permissions: ['s3:GetObject', 's3:PutObject', ...permissions],
    ...(permissions.length > 0 && { isOnlyQuestion: true }),
  };
}

function deletionsOf({ operation, options }: CrossProfileTransferRequest) {
  // This must be asked before the move below, or a move that also removes its bucket would be
  // described without s3:DeleteBucket.
  if (options?.deleteSourceBucketWhenEmpty)
    return {
      details:
        'Verified source objects and all their versions will be deleted, and then the source bucket itself.',
      permissions: ['s3:DeleteObject', 's3:DeleteObjectVersion', 's3:DeleteBucket'],
    };
  if (operation === 'move')
    return {
      details: 'Verified source objects will be deleted after each successful copy.',
      permissions: ['s3:DeleteObject', ...(options?.versionMode === 'all' ? ['s3:DeleteObjectVersion'] : [])],
    };
  return { details: 'Source objects will be retained.', permissions: [] };
}

/*
 * Turns what the S3 Control SDK reports about Multi-Region Access Points and their asynchronous
 * operations into the plain objects of the bridge. Dates become ISO texts, and missing lists of
 * Regions become empty ones, so that a reader can go through them without a check.
 */
import type { AsyncOperation, MultiRegionAccessPointReport } from '@aws-sdk/client-s3-control';
import type {
  MultiRegionAccessPoint,
  MultiRegionAccessPointOperation,
} from '@corvane/bridge/bucket-settings/multiRegionAccessPoints.ts';

export function describeMultiRegionAccessPoint(
  {
    Name = '',
    Alias: alias,
    Status,
    CreatedAt,
    Regions = [],
    PublicAccessBlock,
  }: MultiRegionAccessPointReport,
  accountId: string,
): MultiRegionAccessPoint {
  // The alias, the ARN and the endpoint appear together or not at all, as both addresses are built
  // from the alias. Account 123456789012 and alias m1.mrap give
  // arn:aws:s3::123456789012:accesspoint/m1.mrap.
  return {
    name: Name,
    ...(alias && {
      alias,
      // Only this partition has them.
      arn: `arn:aws:s3::${accountId}:accesspoint/${alias}`,
      globalEndpoint: `https://${alias}.accesspoint.s3-global.amazonaws.com`,
    }),
    status: Status,
    createdAt: CreatedAt?.toISOString(),
    regions: Regions.map(({ Bucket = '', Region, BucketAccountId }) => ({
      bucket: Bucket,
      region: Region,
      bucketAccountId: BucketAccountId,
    })),
    publicAccessBlock: PublicAccessBlock,
  };
}

/**
 * ResponseDetails falls back to an empty object, so an operation without details is still
 * described, with no Regions and no error field.
 */
export function describeOperation({
  ResponseDetails: { MultiRegionAccessPointDetails, ErrorDetails: error } = {},
  ...operation
}: AsyncOperation): MultiRegionAccessPointOperation {
  return {
    requestTokenArn: operation.RequestTokenARN,
    operation: operation.Operation,
    status: operation.RequestStatus,
    creationTime: operation.CreationTime?.toISOString(),
    regions: (MultiRegionAccessPointDetails?.Regions ?? []).map(({ Name, RequestStatus }) => ({
      name: Name,
      status: RequestStatus,
    })),
    ...(error && {
      error: {
        code: error.Code,
        message: error.Message,
        resource: error.Resource,
        requestId: error.RequestId,
      },
    }),
  };
}

/*
 * Lists, reads, creates and deletes access points with the `S3Control` client that the caller
 * hands in, and turns AWS's records into the shapes of the bridge. An `AccessPoint` carries that
 * client beside the two fields that address it, so the functions split `control` off and send the
 * rest as it is. Creating and deleting go through `sendOrFind` with a check that reads the access
 * point back, for when the outcome of the request is unknown.
 */
import type { AccessPoint as Found, S3Control } from '@aws-sdk/client-s3-control';
import type {
  AccessPointDetail,
  AccessPointSummary,
  NewAccessPoint,
} from '@corvane/bridge/bucket-settings/accessPoints.ts';
import { hasCode } from '../../errors/awsErrors.ts';
import { sendOrFind } from '../../s3/settings/sendOrFind.ts';
import { areSameSettings } from '../normalizeValue.ts';

/** An access point, which need not be there. */
export interface AccessPoint {
  control: S3Control;
  AccountId: string;
  Name: string;
}

/** All of a bucket, or of the Region. */
export async function listAccessPoints(
  control: S3Control,
  input: { AccountId: string; Bucket: string | undefined },
): Promise<AccessPointSummary[]> {
  const found: AccessPointSummary[] = [];
  // The paginator follows the tokens to the last page; a page without a list adds nothing.
  for await (const { AccessPointList = [] } of control.paginateListAccessPoints(input))
    found.push(...AccessPointList.map(summarize));
  return found;
}

export async function readAccessPoint({ control, ...point }: AccessPoint): Promise<AccessPointDetail> {
  const found = await control.getAccessPoint(point);
  // Without a configuration the detail has `undefined`, which differs from four blocks that are
  // all off.
  const { PublicAccessBlockConfiguration: block } = found;
  return {
    ...summarize(found),
    publicAccessBlock: block && {
      blockPublicAcls: !!block.BlockPublicAcls,
      blockPublicPolicy: !!block.BlockPublicPolicy,
      ignorePublicAcls: !!block.IgnorePublicAcls,
      restrictPublicBuckets: !!block.RestrictPublicBuckets,
    },
    creationDate: found.CreationDate?.toISOString(),
    endpoints: found.Endpoints,
  };
}

export async function createAccessPoint(
  { control, ...point }: AccessPoint,
  { bucketName, vpcId, publicAccessBlock: block }: Omit<NewAccessPoint, 'name'>,
): Promise<Pick<AccessPointSummary, 'accessPointArn' | 'alias'>> {
  // Shaped like the reply to `getAccessPoint`, so that `isMade` can compare the two. `{
  // blockPublicPolicy: false }` becomes that one `false` and three times `true`; with no block at
  // all, the field stays undefined.
  const wanted = {
    Bucket: bucketName,
    VpcConfiguration: vpcId ? { VpcId: vpcId } : undefined,
    PublicAccessBlockConfiguration: block && {
      BlockPublicAcls: block.blockPublicAcls ?? true,
      BlockPublicPolicy: block.blockPublicPolicy ?? true,
      IgnorePublicAcls: block.ignorePublicAcls ?? true,
      RestrictPublicBuckets: block.restrictPublicBuckets ?? true,
    },
  };
  // The name alone proves nothing: an access point of that name with another bucket, network or
  // block is not the one asked for.
  const isMade = async () => {
    const { Bucket, VpcConfiguration, PublicAccessBlockConfiguration } = await control.getAccessPoint(point);
    const found = {
      Bucket,
      VpcConfiguration,
      // Where the user leaves it to AWS, any will do.
      PublicAccessBlockConfiguration: block && PublicAccessBlockConfiguration,
    };
    return areSameSettings(found, wanted);
  };
  const reply = await sendOrFind(() => control.createAccessPoint({ ...point, ...wanted }), isMade);
  // There is no reply when `isMade` had to settle it, so the ARN and the alias are read
  // separately.
  const { AccessPointArn, Alias } = reply ?? (await control.getAccessPoint(point));
  return { accessPointArn: AccessPointArn, alias: Alias };
}

export async function deleteAccessPoint({ control, ...point }: AccessPoint): Promise<void> {
  // Any other error, such as a denied read, leaves open whether it is gone and so counts as no.
  const isGone = () =>
    control.getAccessPoint(point).then(
      () => false,
      (error) => hasCode(error, 'NoSuchAccessPoint'),
    );
  await sendOrFind(() => control.deleteAccessPoint(point), isGone);
}

/**
 * Serves list entries as well as the full reply to `getAccessPoint`, hence the `Partial`.
 */
function summarize({ Name = '', Bucket = '', NetworkOrigin, ...found }: Partial<Found>): AccessPointSummary {
  return {
    name: Name,
    bucket: Bucket,
    networkOrigin: NetworkOrigin,
    accessPointArn: found.AccessPointArn,
    alias: found.Alias,
    bucketAccountId: found.BucketAccountId,
  };
}

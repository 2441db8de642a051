import {
  GetObjectLockConfigurationCommand,
  type HeadObjectCommandOutput,
  type S3Client,
} from '@aws-sdk/client-s3';
import { errorReply } from '../awsError.ts';
import type { AwsRequest } from '../request.ts';
import { findObject } from './findObject.ts';

/** The operations that `answerObjectLock` knows. */
export const objectLockOperation = /^(Get|Put)Object(LegalHold|Retention)$/;

/**
 * Answers for legal holds and retention what moto does not. It gives them to objects of buckets without Object Lock too,
 * shortens any retention, and tells of none where S3 fails.
 */
export async function answerObjectLock(
  request: AwsRequest,
  body: string,
  moto: S3Client,
): Promise<Response | undefined> {
  const { bucket: Bucket, query, operation = '' } = request;
  if (!objectLockOperation.test(operation)) return undefined;
  const [object, lock] = await Promise.all([
    findObject(moto, request, query.versionId),
    moto.send(new GetObjectLockConfigurationCommand({ Bucket })).catch(() => undefined),
  ]);
  const refuse = (status: number, code: string, message: string) =>
    errorReply(request, { status, code, message });
  if (!object) return refuse(404, 'NoSuchKey', 'The specified key does not exist.');
  if (!lock) return refuse(400, 'InvalidRequest', 'Bucket is missing Object Lock Configuration');
  const { ObjectLockMode: mode, ObjectLockLegalHoldStatus: hold } = object;
  if (operation === 'PutObjectRetention') {
    const isBypassed =
      mode === 'GOVERNANCE' && request.headers['x-amz-bypass-governance-retention'] === 'true';
    if (isBypassed || !weakens(object, body)) return undefined;
    return refuse(403, 'AccessDenied', 'Access Denied because object protected by object lock.');
  }
  if (operation === 'GetObjectRetention' ? !mode : operation === 'GetObjectLegalHold' && !hold) {
    const message = 'The specified object does not have a ObjectLock configuration';
    return refuse(404, 'NoSuchObjectLockConfiguration', message);
  }
  if (operation !== 'GetObjectRetention') return undefined;
  const until = object.ObjectLockRetainUntilDate?.toISOString();
  const retention = `<Retention><Mode>${mode}</Mode><RetainUntilDate>${until}</RetainUntilDate></Retention>`;
  return new Response(retention, { headers: { 'content-type': 'application/xml' } });
}

/** Refuses a retention that is over already, of an object that is there or is written: moto takes any. */
export function refuseRetention(request: AwsRequest, body: string): Response | undefined {
  const isSet = request.operation === 'PutObjectRetention';
  const until = isSet ? untilOf(body) : request.headers['x-amz-object-lock-retain-until-date'];
  if (!until || new Date(until) > new Date()) return undefined;
  const message = 'The retain until date must be in the future!';
  return errorReply(request, { status: 400, code: 'InvalidArgument', message });
}

const untilOf = (body: string) => /<RetainUntilDate>(.*?)</.exec(body)?.[1];

/** Whether a new retention would end earlier than the object's own, or keep less away. */
function weakens(
  { ObjectLockMode, ObjectLockRetainUntilDate: until }: HeadObjectCommandOutput,
  body: string,
) {
  if (!ObjectLockMode || !until || until < new Date()) return false;
  const wanted = new Date(untilOf(body) ?? 0);
  return wanted < until || (ObjectLockMode === 'COMPLIANCE' && !body.includes('COMPLIANCE'));
}

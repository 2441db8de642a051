import type { S3Client } from '@aws-sdk/client-s3';
import { errorReply } from '../awsError.ts';
import type { AwsRequest } from '../request.ts';
import { findObject } from './findObject.ts';

/** Refuses to restore an archived object while that is being done: moto would take the request. */
export async function refuseRestore(request: AwsRequest, moto: S3Client): Promise<Response | undefined> {
  if (request.operation !== 'RestoreObject') return undefined;
  const object = await findObject(moto, request);
  if (object?.Restore !== 'ongoing-request="true"') return undefined;
  return errorReply(request, {
    status: 409,
    code: 'RestoreAlreadyInProgress',
    message: 'Object restore is already in progress',
  });
}

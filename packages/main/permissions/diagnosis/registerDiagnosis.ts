import { diagnosisRequests } from '@corvane/bridge/permissions/diagnosis.ts';
import type { RequestRegistry } from '@corvane/shell';
import { holdClient } from '../../connections/index.ts';
import { answerCoded } from '../../requests/answer.ts';
import { registerHandlers } from '../../requests/bridge.ts';
import { isFilled, isKey, requireBucketName, requireInput } from '../../requests/inputs.ts';
import { logged } from '../../requests/loggedHandlers.ts';
import { partitionOfBucket, toBucketArn } from '../../s3/bucketArn.ts';
import { analyzePermissionFailure, inferS3Action } from '../../sign-in/index.ts';
import type { PermissionsServices } from '../services.ts';
import { probeBucket, probePolicy } from './probeBucket.ts';

/** Answers why S3 has denied something. It only reads. */
export function registerDiagnosis(requests: RequestRegistry, services: PermissionsServices): void {
  const { clients, identity } = services;

  const handlers = logged<typeof diagnosisRequests>({
    diagnoseS3Access: ({ bucketName, key, action: given, operation, errorMessage }) =>
      answerCoded('Permission diagnosis failed', async () => {
        requireBucketName(bucketName);
        requireInput(identity.currentOwner(), 'No credentials available', 'NoCredentials');
        const getClient = holdClient(services);
        const probes = await probeBucket(getClient, bucketName);
        const action = isFilled(given) ? given : inferS3Action(isFilled(operation) ? operation : '');
        // S3 has told by now where the bucket is.
        const bucketArn = toBucketArn(bucketName, partitionOfBucket(clients, bucketName));
        const resource = `${bucketArn}${pathFor(action, key)}`;
        const isAws = clients.getEndpointConfig() === null;
        // AWS says when that is what denies.
        if (!isAws || /explicit deny in a resource-based policy/.test(String(errorMessage)))
          probes.push(await probePolicy(getClient, bucketName, { action, resource }));
        // The client of IAM is large, and of no use to the start of the program.
        const { examineIdentity } = await import('./examineIdentity.ts');
        const { probe, ...caller } = await examineIdentity(services, getClient, {
          action,
          resource,
          folder: action.startsWith('s3:ListBucket') && isKey(key) ? key : '',
        });
        const diagnosis = analyzePermissionFailure({
          message: isFilled(errorMessage) ? errorMessage : 'AccessDenied',
          action,
          resource,
          probes: probe ? [...probes, probe] : probes,
          acceptsCharges: clients.isRequesterPaysAccepted(bucketName),
          isAws,
          ...caller,
        });
        return { diagnosis };
      }),
  });
  registerHandlers(requests, diagnosisRequests)(handlers);
}

/** Rights to a bucket hold for its own ARN, also to list a folder, and those to objects for the ARNs of these. */
function pathFor(action: string, key: unknown): string {
  if (/Bucket|Configuration$/.test(action)) return '';
  return `/${isKey(key) ? key : '*'}`;
}

/*
 * Reads a bucket's Object Ownership and, once the user has confirmed, moves it from
 * BucketOwnerEnforced to BucketOwnerPreferred. Both requests check the bucket name before they
 * take a client, and run inside answerOwnership, which wraps the result as ownership and adds the
 * needed rights to a refusal. enableAcls reads before it writes, so a caller needs the right to
 * view even to make the change.
 */
import { PutBucketOwnershipControlsCommand, type S3Client } from '@aws-sdk/client-s3';
import {
  type ObjectOwnership,
  objectOwnershipRequests,
} from '@corvane/bridge/permissions/objectOwnership.ts';
import type { RequestRegistry } from '@corvane/shell';
import { holdClient } from '../../connections/index.ts';
import { extractAwsErrorCode, isAccessDenied } from '../../errors/awsErrors.ts';
import { codedError } from '../../errors/codedError.ts';
import { messageOf } from '../../errors/messageOf.ts';
import { answerCoded } from '../../requests/answer.ts';
import { registerHandlers } from '../../requests/bridge.ts';
import { bucketNameFault, requireInput } from '../../requests/inputs.ts';
import { logged } from '../../requests/loggedHandlers.ts';
import { readObjectOwnership } from '../../s3/access-rights/objectOwnership.ts';
import { sendOrFind } from '../../s3/settings/sendOrFind.ts';
import type { PermissionsServices } from '../services.ts';

/** Answers to whom a bucket's objects belong, and lets its ACLs have an effect again. */
export function registerObjectOwnership(requests: RequestRegistry, services: PermissionsServices): void {
  const handlers = logged<typeof objectOwnershipRequests>({
    getBucketOwnershipControls: ({ bucketName }) =>
      answerOwnership(async () => {
        requireBucketWithAcls(bucketName);
        return (await readObjectOwnership(holdClient(services)(), bucketName)).ownership;
      }),

    enableBucketAcls: ({ bucketName, confirm }) =>
      answerOwnership(async () => {
        requireBucketWithAcls(bucketName);
        requireInput(
          confirm === true,
          'Acknowledge that existing ACL grants will take effect before enabling ACLs.',
          'ConfirmationRequired',
        );
        return await enableAcls(holdClient(services), bucketName);
      }),
  });
  registerHandlers(requests, objectOwnershipRequests)(handlers);
}

function requireBucketWithAcls(bucketName: string): void {
  // Has to come first: endsWith would throw a TypeError for a name that is not a string.
  requireInput(!bucketNameFault(bucketName), 'A valid bucket name is required.');
  requireInput(!bucketName.endsWith('--x-s3'), 'Directory buckets do not support ACLs.');
}

/** Says also which rights are needed where they lack. */
function answerOwnership(work: () => Promise<ObjectOwnership>) {
  return answerCoded('Unable to update Object Ownership.', async () => {
    try {
      return { ownership: await work() };
    } catch (error) {
      // Other failures keep their own code and message.
      if (!isAccessDenied(error)) throw error;
      // "Access Denied." loses its full stop here, as the template adds one; an empty message
      // becomes "Access denied".
      const reason = messageOf(error).replace(/\.$/, '') || 'Access denied';
      throw codedError(
        extractAwsErrorCode(error),
        `${reason}. Object Ownership requires s3:GetBucketOwnershipControls to view and s3:PutBucketOwnershipControls to enable ACLs.`,
      );
    }
  });
}

/** Changes nothing where ACLs have an effect already. */
async function enableAcls(client: () => S3Client, Bucket: string): Promise<ObjectOwnership> {
  const { ownership, controls } = await readObjectOwnership(client(), Bucket);
  if (ownership !== 'BucketOwnerEnforced') return ownership;
  // Only the first rule is changed. [BucketOwnerEnforced, ObjectWriter] is sent as
  // [BucketOwnerPreferred, ObjectWriter], because the PUT replaces all rules and one left out
  // would be lost.
  const [rule, ...others] = controls?.Rules ?? [];
  const enabled = 'BucketOwnerPreferred';
  const put = new PutBucketOwnershipControlsCommand({
    Bucket,
    OwnershipControls: { ...controls, Rules: [{ ...rule, ObjectOwnership: enabled }, ...others] },
  });
  // When the reply to the PUT is lost, the second function reads the bucket again and tells
  // whether the change has arrived.
  await sendOrFind(
    () => client().send(put),
    async () => (await readObjectOwnership(client(), Bucket)).ownership === enabled,
  );
  return enabled;
}

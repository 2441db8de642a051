/*
 * Answers the window's requests to read and to replace the ACL of a bucket. It checks the bucket
 * name, the choice and the seen list, in that order, and leaves the comparison with the current
 * list and the writing to replaceAcl.
 */
import { type AclGrant, aclRequests } from '@corvane/bridge/permissions/acl.ts';
import type { RequestRegistry } from '@corvane/shell';
import { holdClient } from '../../connections/index.ts';
import { answerCoded } from '../../requests/answer.ts';
import { registerHandlers } from '../../requests/bridge.ts';
import { isFilled, isListOf, requireInput } from '../../requests/inputs.ts';
import { isRecord } from '../../requests/isRecord.ts';
import { logged } from '../../requests/loggedHandlers.ts';
import type { PermissionsServices } from '../services.ts';
import { trimmedBucketName } from '../trimmedBucketName.ts';
import { readAcl, replaceAcl } from './bucketAcl.ts';

/** Answers the window's requests for the access control lists of buckets. */
export function registerAcl(requests: RequestRegistry, services: PermissionsServices): void {
  const handlers = logged<typeof aclRequests>({
    getBucketAcl: ({ bucketName }) =>
      answerCoded('Unknown error getting bucket ACL.', async () => {
        const name = trimmedBucketName(bucketName);
        return { acl: await readAcl(holdClient(services)(), name) };
      }),

    putBucketAcl: ({ bucketName, acl, seen }) =>
      answerCoded('Unknown error updating bucket ACL.', async () => {
        const name = trimmedBucketName(bucketName);
        // Spreading a missing acl gives an empty object, so it ends in the message about cannedAcl
        // or grants and not in a TypeError.
        const { cannedAcl, grants }: { cannedAcl?: unknown; grants?: unknown } = { ...acl };
        const isList = Array.isArray(grants) && grants.length > 0;
        if (!isFilled(cannedAcl) && !isList) throw new Error('Either cannedAcl or grants must be provided.');
        requireInput(isListOf(isRecord)(seen), 'seen must be the grants that were read.');
        // A name goes before grants if both came. The entries of the list are only cast here;
        // toS3Grant looks into them.
        const wanted = isFilled(cannedAcl) ? { cannedAcl } : { grants: grants as AclGrant[] };
        // Reading needs just one client and calls holdClient's function at once. Here the function
        // itself is handed on, as replaceAcl asks it for the client when needed.
        await replaceAcl(holdClient(services), name, { seen, wanted });
        return {};
      }),
  });
  registerHandlers(requests, aclRequests)(handlers);
}

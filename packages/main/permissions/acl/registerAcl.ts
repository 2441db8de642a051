import { aclRequests } from '@corvane/bridge/permissions/acl.ts';
import type { RequestRegistry } from '@corvane/shell';
import { answerCoded } from '../../answer.ts';
import { registerHandlers } from '../../bridge.ts';
import { holdClient } from '../../connections/index.ts';
import { isFilled } from '../../inputs.ts';
import { logged } from '../../loggedHandlers.ts';
import type { PermissionsServices } from '../services.ts';
import { trimmedBucketName } from '../trimmedBucketName.ts';
import { readAcl, writeCannedAcl, writeGrants } from './bucketAcl.ts';

/** Answers the window's requests for the access control lists of buckets. */
export function registerAcl(requests: RequestRegistry, services: PermissionsServices): void {
  const handlers = logged<typeof aclRequests>({
    getBucketAcl: ({ bucketName }) =>
      answerCoded('Unknown error getting bucket ACL.', async () => {
        const name = trimmedBucketName(bucketName);
        return { acl: await readAcl(holdClient(services)(), name) };
      }),

    putBucketAcl: ({ bucketName, acl }) =>
      answerCoded('Unknown error updating bucket ACL.', async () => {
        const name = trimmedBucketName(bucketName);
        const { cannedAcl, grants }: { cannedAcl?: unknown; grants?: unknown } = { ...acl };
        if (isFilled(cannedAcl)) await writeCannedAcl(holdClient(services), name, cannedAcl);
        else if (Array.isArray(grants) && grants.length)
          await writeGrants(holdClient(services), name, grants);
        else throw new Error('Either cannedAcl or grants must be provided.');
        return {};
      }),
  });
  registerHandlers(requests, aclRequests)(handlers);
}

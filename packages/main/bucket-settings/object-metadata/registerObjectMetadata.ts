/*
 * Registers the handlers that read an object's metadata and change it. A read is a head request,
 * made a second time without checksums where these are refused. A change rewrites the object
 * through `rewriteObject`, which gets the new description from a callback that first compares the
 * object's date with the one the window has seen. Both handlers name no version and so work on the
 * current one.
 */
import { objectMetadataRequests } from '@corvane/bridge/bucket-settings/objectMetadata.ts';
import type { RequestRegistry } from '@corvane/shell';
import { holdClient } from '../../connections/index.ts';
import { isAccessDenied } from '../../errors/awsErrors.ts';
import { codedError } from '../../errors/codedError.ts';
import { answerCoded } from '../../requests/answer.ts';
import { registerHandlers } from '../../requests/bridge.ts';
import { logged } from '../../requests/loggedHandlers.ts';
import { rewriteObject } from '../../s3/copying/rewriteObject.ts';
import { headObject, type ObjectHead } from '../../s3/findObject.ts';
import type { BucketSettingsServices } from '../services.ts';
import { readMetadataChange, toObjectMetadata } from './objectMetadata.ts';

/** Answers the window's requests for the headers and metadata of one object. */
export function registerObjectMetadata(requests: RequestRegistry, services: BucketSettingsServices): void {
  const handlers = logged<typeof objectMetadataRequests>({
    getObjectMetadata: ({ bucketName, key }) =>
      answerCoded('Failed to get object metadata', async () => {
        const client = holdClient(services);
        // Many servers other than AWS refuse to be asked for checksums.
        const hasChecksums = !client().config.isCustomEndpoint;
        // The undefined stands for the version. The spread adds nothing on a custom endpoint,
        // where the request goes out without the checksum mode.
        const found = await headObject(client(), bucketName, key, undefined, {
          ...(hasChecksums && { ChecksumMode: 'ENABLED' }),
        }).catch((error) => {
          // Of an encrypted object, they are only for those who may decrypt it.
          if (hasChecksums && isAccessDenied(error)) return headObject(client(), bucketName, key);
          // On a custom endpoint a refusal ends here at once, since asking again would send the
          // same request.
          throw error;
        });
        return { metadata: toObjectMetadata(found) };
      }),

    updateObjectMetadata: ({ bucketName, key, metadata, expectedETag, expectedLastModified }) =>
      answerCoded('Failed to update metadata', async () => {
        // Comes before any request, so a malformed change is refused without touching the object.
        const change = readMetadataChange(metadata);
        // The ETag is left to the rewrite to compare; the date is compared in `describe`.
        const target = { bucketName, key, expectedETag };
        // Gets the head of the object as it is now, and throws to stop the rewrite before anything
        // is written.
        const describe = ({ LastModified }: ObjectHead) => {
          // Without an expected date any object will do. The texts can be compared directly,
          // because `toObjectMetadata` made the window's date with the same `toISOString`.
          if (!expectedLastModified || LastModified?.toISOString() === expectedLastModified) return change;
          throw codedError('PreconditionFailed', 'The object has been changed since.');
        };
        return {
          ...(await rewriteObject(holdClient(services), target, describe)),
          note: 'In versioned buckets, updating metadata creates a new object version.',
        };
      }),
  });
  registerHandlers(requests, objectMetadataRequests)(handlers);
}

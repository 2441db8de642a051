/*
 * Describes Tigris, which has one global endpoint. Nothing is asked of the user: the preset is
 * constant, and the Region auto goes into signing in place of a real location.
 */
import { partial, supported, unsupported } from './capabilityStatus.ts';
import type { CompatibleProvider } from './provider.ts';

export const tigris: CompatibleProvider = {
  id: 'tigris',
  label: 'Tigris',
  kind: 'hosted',
  input: 'none',
  documentationUrl: 'https://www.tigrisdata.com/docs/api/s3/',
  sources: ['https://www.tigrisdata.com/docs/api/s3/', 'https://www.tigrisdata.com/docs/sdks/s3/aws-cli/'],
  guidance: [
    'Tigris uses its global endpoint t3.storage.dev with signing Region auto.',
    'Bucket placement is chosen at creation time (LocationConstraint).',
  ],
  limitations: [
    'Bucket versioning and bucket policies are not supported.',
    'SSE request headers are accepted but not applied.',
  ],
  capabilities: {
    versioning: unsupported(),
    lifecycle: supported(),
    cors: supported(),
    bucketPolicy: unsupported(),
    acl: partial('Object ACLs are supported; PutBucketAcl accepts only public-read and private.'),
    tagging: supported(),
    storageClasses: supported(),
    presignedUrls: supported(),
    multipart: supported(),
  },
  // With the dot in front, t3.storage.dev matches as well as photos.t3.storage.dev, where a bucket
  // stands in the host name; myt3.storage.dev does not.
  recognises: ({ hostname }) => `.${hostname}`.endsWith('.t3.storage.dev'),
  // Without path style the bucket goes into the host name, a form that recognises accepts too.
  preset: () => ({ endpoint: 'https://t3.storage.dev', region: 'auto', forcePathStyle: false }),
};

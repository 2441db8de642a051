/*
 * Offers Google Cloud Storage through its S3-compatible XML API. There is one global endpoint, so
 * the user types nothing but the keys: `input` is none, no `field` is given, and `preset` returns
 * a constant.
 */
import { partial, supported, unsupported } from './capabilityStatus.ts';
import type { CompatibleProvider } from './provider.ts';

export const googleCloudStorage: CompatibleProvider = {
  id: 'google-cloud-storage',
  label: 'Google Cloud Storage (XML API)',
  kind: 'hosted',
  input: 'none',
  documentationUrl: 'https://cloud.google.com/storage/docs/interoperability',
  sources: [
    'https://cloud.google.com/storage/docs/interoperability',
    'https://cloud.google.com/storage/docs/aws-simple-migration',
    'https://cloud.google.com/storage/docs/xml-api/overview',
  ],
  guidance: [
    'Use Cloud Storage HMAC keys for the access key and secret.',
    "Google's samples use signing Region auto.",
  ],
  limitations: [
    'Only x-amz-* headers with an x-goog-* equivalent are processed.',
    'Bucket policies, object tagging and S3 Object Lock have no XML API equivalent.',
  ],
  capabilities: {
    objectLock: unsupported('Cloud Storage uses its own object retention instead of S3 Object Lock.'),
    bucketPolicy: unsupported('Access is managed with IAM.'),
    acl: partial("S3 ACL grants must map to Cloud Storage's concentric permissions."),
    tagging: unsupported(),
    storageClasses: partial('Use Cloud Storage storage class names.'),
    presignedUrls: supported(),
    multipart: supported(),
  },
  // Compares the whole host name, unlike providers that test an ending. An address with a bucket
  // in front, such as bucket.storage.googleapis.com, is not recognised.
  recognises: ({ hostname }) => hostname === 'storage.googleapis.com',
  // Ignores its input and so cannot throw. Path style keeps buckets out of the host name.
  preset: () => ({ endpoint: 'https://storage.googleapis.com', region: 'auto', forcePathStyle: true }),
};

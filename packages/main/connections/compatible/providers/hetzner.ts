/*
 * Connects to Hetzner Object Storage from a location code and recognises its endpoints by their
 * domain. The code typed by the user is checked once and then serves as host prefix and signing
 * Region. A wrong code fails in `preset` with a message for the user, before any request is made.
 */
import { partial, supported, unsupported } from './capabilityStatus.ts';
import { checked } from './presets.ts';
import type { CompatibleProvider } from './provider.ts';

export const hetzner: CompatibleProvider = {
  id: 'hetzner',
  label: 'Hetzner Object Storage',
  kind: 'hosted',
  input: 'region',
  field: { label: 'Hetzner location', placeholder: 'fsn1, nbg1 or hel1', seed: 'fsn1' },
  documentationUrl: 'https://docs.hetzner.com/storage/object-storage/supported-actions/',
  sources: [
    'https://docs.hetzner.com/storage/object-storage/supported-actions/',
    'https://docs.hetzner.com/storage/object-storage/overview/',
    'https://docs.hetzner.com/storage/object-storage/getting-started/using-s3-api-tools/',
  ],
  guidance: [
    'Use the location (fsn1, nbg1, hel1) as both the endpoint prefix and the signing Region.',
    'Hetzner recommends path-style requests when creating buckets.',
  ],
  limitations: ['CopyObject works only within the same bucket.', 'Custom bucket domains are not supported.'],
  capabilities: {
    versioning: supported(),
    objectLock: supported(),
    lifecycle: partial('NoncurrentVersionExpiration supports only NoncurrentDays.'),
    cors: supported(),
    bucketPolicy: supported(),
    acl: partial('Only private and public-read.'),
    tagging: supported(),
    website: unsupported("Listed as an exception in Hetzner's supported actions."),
    presignedUrls: supported(),
    multipart: supported(),
  },
  // The domain does not carry the company's name, so this ending is the only sign of the provider.
  recognises: ({ hostname }) => hostname.endsWith('.your-objectstorage.com'),
  preset({ value }) {
    // Three letters and one or two digits, so fsn1 passes and fsn is refused. The form is checked,
    // not whether the location exists.
    const region = checked(
      value,
      /^[a-z]{3}\d{1,2}$/,
      'Enter a Hetzner location such as fsn1, nbg1, or hel1',
    );
    return { endpoint: `https://${region}.your-objectstorage.com`, region, forcePathStyle: true };
  },
};

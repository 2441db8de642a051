/*
 * Builds and recognises Backblaze B2 endpoints, and holds the texts and feature list shown for
 * them. The one value the user types is the region, which `preset` checks and then uses twice, in
 * the host name and for signing. `recognises` looks at the domain alone and says nothing about
 * which region an endpoint belongs to.
 */
import { partial, supported, unsupported } from './capabilityStatus.ts';
import { checked } from './presets.ts';
import type { CompatibleProvider } from './provider.ts';

export const backblazeB2: CompatibleProvider = {
  id: 'backblaze-b2',
  label: 'Backblaze B2',
  kind: 'hosted',
  input: 'region',
  field: { label: 'Backblaze B2 region', placeholder: 'us-west-004', seed: 'us-west-004' },
  documentationUrl: 'https://www.backblaze.com/docs/cloud-storage-s3-compatible-api',
  sources: [
    'https://www.backblaze.com/docs/cloud-storage-s3-compatible-api',
    'https://www.backblaze.com/apidocs/introduction-to-the-s3-compatible-api',
  ],
  guidance: [
    'The endpoint and signing Region must match the B2 account region.',
    'Path-style addressing is safest for bucket names containing periods.',
    'Use an application key; the master key is rejected by the S3-compatible API.',
  ],
  limitations: [
    'Object-level ACLs and object tagging are not supported.',
    'Website configuration and browser POST presigned uploads are unsupported.',
  ],
  capabilities: {
    versioning: partial('Buckets are versioned by default.'),
    acl: partial('Only the canned ACLs private and public-read; objects inherit the bucket ACL.'),
    tagging: unsupported('Object tagging is not supported; x-amz-tagging is rejected.'),
    website: unsupported(),
    presignedUrls: partial('Downloads and uploads; browser POST uploads are unsupported.'),
    multipart: supported(),
  },
  recognises: ({ hostname }) => hostname.endsWith('.backblazeb2.com'),
  preset({ value }) {
    // The last group needs exactly three digits, zeros included: us-west-004 passes, us-west-4 is
    // refused with the message below.
    const region = checked(
      value,
      /^[a-z]{2}-[a-z0-9-]+-\d{3}$/,
      'Enter a Backblaze B2 region such as us-west-004',
    );
    // One checked value feeds both places, so host and signing Region cannot drift apart. Path
    // style keeps the bucket out of the host name, where a name with periods would not fit a
    // wildcard certificate.
    return { endpoint: `https://s3.${region}.backblazeb2.com`, region, forcePathStyle: true };
  },
};

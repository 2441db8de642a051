/*
 * Describes a self-hosted SeaweedFS gateway, reached at an origin that the user gives. Its
 * capabilities tell apart what works, what works in part with a note, and what is missing;
 * selfHosted makes the preset from us-east-1.
 */
import { partial, supported, unsupported } from './capabilityStatus.ts';
import { selfHosted } from './presets.ts';
import type { CompatibleProvider } from './provider.ts';

export const seaweedfs: CompatibleProvider = {
  id: 'seaweedfs',
  label: 'SeaweedFS',
  kind: 'self-hosted',
  input: 'origin',
  field: {
    label: 'SeaweedFS S3 gateway origin',
    placeholder: 'http://127.0.0.1:8333',
    seed: 'http://127.0.0.1:8333',
  },
  documentationUrl: 'https://github.com/seaweedfs/seaweedfs/wiki/Amazon-S3-API',
  sources: [
    'https://github.com/seaweedfs/seaweedfs/wiki/Amazon-S3-API',
    'https://github.com/seaweedfs/seaweedfs/wiki/AWS-CLI-with-SeaweedFS',
  ],
  guidance: [
    'Start the gateway with weed server -s3 (port 8333 in the SeaweedFS examples).',
    'Identities and actions come from the -s3.config file.',
  ],
  limitations: [
    'Bucket website configuration is not supported.',
    'Lifecycle transition rules are not supported.',
  ],
  capabilities: {
    versioning: supported(),
    objectLock: supported(),
    lifecycle: partial('Transition rules are not supported.'),
    cors: supported(),
    bucketPolicy: supported(),
    acl: supported(),
    tagging: supported(),
    website: unsupported(),
    presignedUrls: supported(),
    multipart: supported(),
  },
  recognises: ({ hostname, port }) => hostname.includes('seaweed') || port === '8333',
  preset: selfHosted('us-east-1'),
};

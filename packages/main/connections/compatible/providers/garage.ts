/*
 * Covers Garage servers that users run themselves. `selfHosted` takes the typed address as the
 * endpoint and forces path style. Its default Region is garage, not us-east-1, and applies when
 * the user leaves the Region empty; a server set up with another s3_region needs that one typed
 * in.
 */
import { partial, supported, unsupported } from './capabilityStatus.ts';
import { selfHosted } from './presets.ts';
import type { CompatibleProvider } from './provider.ts';

export const garage: CompatibleProvider = {
  id: 'garage',
  label: 'Garage',
  kind: 'self-hosted',
  input: 'origin',
  field: {
    label: 'Garage S3 API origin',
    placeholder: 'http://127.0.0.1:3900',
    seed: 'http://127.0.0.1:3900',
  },
  documentationUrl: 'https://garagehq.deuxfleurs.fr/documentation/reference-manual/s3-compatibility/',
  sources: [
    'https://garagehq.deuxfleurs.fr/documentation/reference-manual/s3-compatibility/',
    'https://garagehq.deuxfleurs.fr/documentation/quick-start/',
  ],
  guidance: [
    'Use the s3_region from garage.toml as the signing Region (garage in the quick start).',
    'Grant the key access with garage bucket allow; Garage uses its own permission model.',
  ],
  limitations: ['Versioning, Object Lock, ACLs, bucket policies and object tagging are not implemented.'],
  capabilities: {
    versioning: unsupported(),
    objectLock: unsupported(),
    lifecycle: partial('Only Expiration and AbortIncompleteMultipartUpload.'),
    cors: supported(),
    bucketPolicy: unsupported(),
    acl: unsupported(),
    tagging: unsupported(),
    website: partial('Index and error documents only; redirects are not supported.'),
    storageClasses: unsupported(),
    presignedUrls: supported(),
    multipart: supported(),
  },
  recognises: ({ hostname, port }) => hostname.includes('garage') || port === '3900',
  preset: selfHosted('garage'),
};

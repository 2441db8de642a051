/*
 * Connects to OVHcloud Object Storage from a region identifier and recognises its endpoints. The
 * two functions are not exact opposites: `preset` builds addresses below io.cloud.ovh.net only,
 * while `recognises` also accepts the older perf domain, so that endpoints saved or copied in that
 * form are still matched to this provider.
 */
import { partial, supported, unsupported } from './capabilityStatus.ts';
import { checked } from './presets.ts';
import type { CompatibleProvider } from './provider.ts';

export const ovhcloud: CompatibleProvider = {
  id: 'ovhcloud',
  label: 'OVHcloud Object Storage',
  kind: 'hosted',
  input: 'region',
  field: { label: 'OVHcloud region', placeholder: 'gra, rbx, de, eu-west-par', seed: 'gra' },
  documentationUrl: 'https://docs.ovh.com/gb/en/storage/object-storage/s3/s3-compliancy/',
  sources: [
    'https://docs.ovh.com/gb/en/storage/object-storage/s3/s3-compliancy/',
    'https://docs.ovh.com/gb/en/storage/object-storage/s3/location/',
  ],
  guidance: [
    'Use the lowercase region identifier (for example gra or eu-west-par) as the signing Region.',
    'The legacy endpoint domain perf.cloud.ovh.net is kept only for backward compatibility.',
  ],
  limitations: [
    'Bucket policy GET/DELETE are not supported; use OVHcloud user policies.',
    'Object tagging, legal hold and retention are not available in Local Zones.',
  ],
  capabilities: {
    versioning: supported(),
    objectLock: supported(),
    lifecycle: supported(),
    cors: supported(),
    bucketPolicy: unsupported('Get/Delete bucket policy are not supported.'),
    acl: partial('Object ACL writes are available in Regions only.'),
    tagging: partial('Not available in Local Zones.'),
    website: supported(),
    presignedUrls: supported(),
    multipart: supported(),
  },
  // Both s3.gra.io.cloud.ovh.net and s3.gra.perf.cloud.ovh.net match. The dots are escaped, and
  // the one in front asks for a label before io or perf.
  recognises: ({ hostname }) => /\.(?:io|perf)\.cloud\.ovh\.net$/.test(hostname),
  preset({ value }) {
    // Groups of letters joined by single hyphens: gra and eu-west-par pass, while gra- or a name
    // with digits is refused.
    const region = checked(
      value,
      /^[a-z]{2,}(?:-[a-z]+)*$/,
      'Enter an OVHcloud region identifier such as gra, rbx, de, or eu-west-par',
    );
    return { endpoint: `https://s3.${region}.io.cloud.ovh.net`, region, forcePathStyle: false };
  },
};

/*
 * Describes Wasabi's hosted storage, where the region decides both the host and the signing
 * Region. The preset normalizes what was typed, checks its form and then builds the endpoint from
 * it.
 */
import { normalizeCompatibleRegion } from '../endpoint.ts';
import { supported } from './capabilityStatus.ts';
import { checked } from './presets.ts';
import type { CompatibleProvider } from './provider.ts';

export const wasabi: CompatibleProvider = {
  id: 'wasabi',
  label: 'Wasabi',
  kind: 'hosted',
  input: 'region',
  field: { label: 'Wasabi region', placeholder: 'us-east-1', seed: 'us-east-1' },
  documentationUrl: 'https://docs.wasabi.com/docs',
  sources: [
    'https://docs.wasabi.com/docs',
    'https://knowledgebase.wasabi.com/hc/en-us/articles/360015106031',
  ],
  guidance: [
    'Use the service URL and signing Region matching the bucket location.',
    'A wrong regional endpoint may allow reads but reject writes or deletes.',
  ],
  limitations: ['Provider billing, retention, IAM, and service-specific behavior still differ from AWS.'],
  capabilities: {
    versioning: supported(),
    objectLock: supported(),
    lifecycle: supported(),
    cors: supported(),
    bucketPolicy: supported(),
    acl: supported(),
    tagging: supported(),
    presignedUrls: supported(),
    multipart: supported(),
    flexibleChecksums: supported('Wasabi documents additional checksum support.'),
  },
  recognises: ({ hostname }) => hostname.endsWith('.wasabisys.com'),
  preset({ value }) {
    // Normalizing comes first because the pattern knows lower case only. It wants two letters, an
    // optional -gov, a name and one last digit: eu-central-2 fits, eu-central does not.
    const region = checked(
      normalizeCompatibleRegion(value),
      /^[a-z]{2}(?:-gov)?-[a-z0-9-]+-\d$/,
      'Enter a Wasabi region such as us-east-1 or eu-central-2',
    );
    // One region has a host without its name: us-east-1 gives s3.wasabisys.com, eu-central-2 gives
    // s3.eu-central-2.wasabisys.com. Both end in .wasabisys.com, so recognises finds either.
    const host = region === 'us-east-1' ? 's3.wasabisys.com' : `s3.${region}.wasabisys.com`;
    return { endpoint: `https://${host}`, region, forcePathStyle: false };
  },
};

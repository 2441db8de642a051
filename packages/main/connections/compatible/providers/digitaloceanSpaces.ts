/*
 * Connects to DigitalOcean Spaces from a datacenter slug and recognises its endpoints by their
 * domain. `preset` uses the checked slug as the start of the host name and as the signing Region.
 * The capability notes tell the user where a feature is narrower than in S3; those not listed,
 * such as CORS, come out as unknown.
 */
import { partial, supported } from './capabilityStatus.ts';
import { checked } from './presets.ts';
import type { CompatibleProvider } from './provider.ts';

export const digitaloceanSpaces: CompatibleProvider = {
  id: 'digitalocean-spaces',
  label: 'DigitalOcean Spaces',
  kind: 'hosted',
  input: 'region',
  field: { label: 'DigitalOcean datacenter', placeholder: 'nyc3', seed: 'nyc3' },
  documentationUrl: 'https://docs.digitalocean.com/products/spaces/reference/s3-compatibility/',
  sources: ['https://docs.digitalocean.com/products/spaces/reference/s3-compatibility/'],
  guidance: [
    'Use the datacenter slug such as nyc3 as the signing Region.',
    'Use the origin endpoint, not a CDN endpoint.',
  ],
  limitations: [
    'Cross-region copy and tag-based lifecycle rules are unsupported.',
    'Encryption, ACL, logging, and website support differ from AWS S3.',
  ],
  capabilities: {
    versioning: supported('Configurable through the API only.'),
    lifecycle: partial('Tag-based lifecycle rules are not supported.'),
    bucketPolicy: supported('Configurable through the API only.'),
    acl: partial('Only private and public-read.'),
    website: partial('Bucket websites are supported without the CDN.'),
    presignedUrls: supported(),
    multipart: partial('UploadPartCopy is not supported across regions or clusters.'),
  },
  // Only the ending counts, so a host with a bucket name in front of the datacenter matches too.
  recognises: ({ hostname }) => hostname.endsWith('.digitaloceanspaces.com'),
  preset({ value }) {
    // Three letters and one digit: nyc3 passes, while nyc and nyc10 are refused before any address
    // is built.
    const region = checked(
      value,
      /^[a-z]{3}\d$/,
      'Enter a DigitalOcean datacenter such as nyc3, sfo3, or ams3',
    );
    // Without path style the S3 client puts the bucket in front of this host, as in
    // bucket.nyc3.digitaloceanspaces.com.
    return { endpoint: `https://${region}.digitaloceanspaces.com`, region, forcePathStyle: false };
  },
};

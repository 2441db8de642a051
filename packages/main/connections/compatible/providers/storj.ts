/*
 * Describes Storj's hosted gateway, which has one address for all users. The input is therefore
 * none, there is no field, and the preset is a constant that takes nothing from the form.
 */
import { partial, supported, unsupported } from './capabilityStatus.ts';
import type { CompatibleProvider } from './provider.ts';

export const storj: CompatibleProvider = {
  id: 'storj',
  label: 'Storj (S3 gateway)',
  kind: 'hosted',
  input: 'none',
  documentationUrl: 'https://storj.dev/dcs/api/s3/s3-compatibility',
  sources: ['https://storj.dev/dcs/api/s3/s3-compatibility', 'https://github.com/storj/gateway-st/issues/89'],
  guidance: [
    'The hosted gateway gateway.storjshare.io routes to the nearest region automatically.',
    'Storj does not document a signing Region; us-east-1 is used as the conventional S3 default.',
  ],
  limitations: [
    'Lifecycle, CORS, ACLs, bucket policies and website configuration are not supported.',
    'Storj documents problems with newer SDK default checksums; Corvane sends checksums only when required.',
  ],
  capabilities: {
    versioning: supported(),
    objectLock: supported(),
    lifecycle: unsupported(),
    cors: unsupported(),
    bucketPolicy: unsupported(),
    acl: unsupported(),
    tagging: supported(),
    website: unsupported(),
    presignedUrls: supported(),
    multipart: partial('ListMultipartUploads is partial.'),
    flexibleChecksums: unsupported('Storj tracks SDK default checksum incompatibilities (gateway-st #89).'),
  },
  // The dot put in front lets one test cover the gateway itself and names below it:
  // gateway.storjshare.io and eu.gateway.storjshare.io match, mygateway.storjshare.io does not.
  recognises: ({ hostname }) => `.${hostname}`.endsWith('.gateway.storjshare.io'),
  // Builds a new object at each call, so a caller that changes its result does not affect the next
  // one.
  preset: () => ({
    endpoint: 'https://gateway.storjshare.io',
    region: 'us-east-1',
    forcePathStyle: true,
  }),
};

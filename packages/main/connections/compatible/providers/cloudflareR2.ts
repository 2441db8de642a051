/*
 * Makes three Cloudflare R2 providers from one function, since they share their form, their
 * sources and their feature list. The jurisdiction given to `r2` is kept by both inner functions:
 * `preset` writes it into the host name and `recognises` reads it back. An endpoint therefore
 * matches the variant that built it and neither of the others.
 */
import { partial, supported, unsupported } from './capabilityStatus.ts';
import { checked } from './presets.ts';
import type { CompatibleProvider } from './provider.ts';

/** The three differ in where the data lies, and so in their host names. */
function r2(
  jurisdiction: 'eu' | 'fedramp' | undefined,
  texts: Pick<CompatibleProvider, 'id' | 'label' | 'guidance' | 'limitations'>,
): CompatibleProvider {
  // Whatever stands here holds for all three variants; a difference between them has to come in
  // through `texts` or `jurisdiction`.
  return {
    ...texts,
    kind: 'hosted',
    input: 'account-id',
    field: { label: 'Cloudflare Account ID', placeholder: '32-character account ID', seed: '' },
    documentationUrl: 'https://developers.cloudflare.com/r2/api/s3/api/',
    sources: [
      'https://developers.cloudflare.com/r2/api/s3/api/',
      'https://developers.cloudflare.com/r2/reference/data-location/',
      'https://developers.cloudflare.com/r2/api/s3/presigned-urls/',
    ],
    capabilities: {
      versioning: unsupported('PutBucketVersioning/GetBucketVersioning are not implemented.'),
      objectLock: unsupported('Object Lock configuration and headers are not implemented.'),
      lifecycle: partial('PutBucketLifecycleConfiguration is implemented; the legacy lifecycle API is not.'),
      cors: supported(),
      bucketPolicy: unsupported(),
      acl: unsupported(),
      tagging: unsupported(),
      website: unsupported(),
      storageClasses: partial('Only STANDARD and STANDARD_IA.'),
      presignedUrls: partial('GET, HEAD, PUT and DELETE; browser POST uploads are not supported.'),
      multipart: supported(),
      flexibleChecksums: partial(
        'Full-object checksums are CRC64NVME only; CRC32/CRC32C/SHA are composite-only.',
      ),
    },
    recognises({ hostname }) {
      // The optional group holds the jurisdiction, or undefined for a host like
      // <account>.r2.cloudflarestorage.com.
      const match = /\.(?:(eu|fedramp)\.)?r2\.cloudflarestorage\.com$/.exec(hostname);
      // The null test is needed because the default variant looks for undefined, and a foreign
      // host must not pass as that.
      return match !== null && match[1] === jurisdiction;
    },
    preset({ value }) {
      // Only the bare ID is accepted, so a pasted endpoint URL is refused. Capital letters do no
      // harm, as `value` is already in lower case.
      const account = checked(
        value,
        /^[0-9a-f]{32}$/,
        'Cloudflare Account ID must be 32 hexadecimal characters',
      );
      // Without a jurisdiction the host goes on with r2, with 'eu' it goes on with eu.r2.
      const subdomain = jurisdiction ? `${jurisdiction}.r2` : 'r2';
      return {
        endpoint: `https://${account}.${subdomain}.cloudflarestorage.com`,
        region: 'auto',
        forcePathStyle: true,
      };
    },
  };
}

/**
 * With undefined as jurisdiction, hosts that carry an eu or fedramp label are left to the two
 * variants below.
 */
export const cloudflareR2 = r2(undefined, {
  id: 'cloudflare-r2',
  label: 'Cloudflare R2',
  guidance: ['Use signing Region auto.', 'Use the account-level S3 endpoint, not a public bucket URL.'],
  limitations: ['R2 implements a documented subset of S3 operations and checksum combinations.'],
});

export const cloudflareR2Eu = r2('eu', {
  id: 'cloudflare-r2-eu',
  label: 'Cloudflare R2 (EU jurisdiction)',
  guidance: [
    'Use signing Region auto.',
    'The EU endpoint only reaches buckets created in the EU jurisdiction.',
  ],
  limitations: ['Resources outside the jurisdiction are not reachable from this endpoint.'],
});

export const cloudflareR2FedRamp = r2('fedramp', {
  id: 'cloudflare-r2-fedramp',
  label: 'Cloudflare R2 (FedRAMP)',
  guidance: [
    'Use signing Region auto.',
    'FedRAMP jurisdiction access is limited to Cloudflare Enterprise accounts.',
  ],
  limitations: ['Resources outside the jurisdiction are not reachable from this endpoint.'],
});

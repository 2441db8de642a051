/*
 * Ties Akamai's hosted storage to the form the user fills in and to the endpoints it owns. The
 * data part is only shown, and a feature left out of `capabilities`, such as CORS, is reported as
 * unknown. `preset` turns a typed prefix into an address, and `recognises` goes the other way,
 * from an address to the provider. Both depend on the same domain and have to change together.
 */
import { partial, supported } from './capabilityStatus.ts';
import { checked } from './presets.ts';
import type { CompatibleProvider } from './provider.ts';

export const akamaiLinode: CompatibleProvider = {
  id: 'akamai-linode',
  label: 'Akamai (Linode) Object Storage',
  kind: 'hosted',
  input: 'region',
  field: {
    label: 'Endpoint hostname prefix',
    placeholder: 'us-southeast-1, us-iad-18, us-ord-10',
    seed: 'us-southeast-1',
  },
  documentationUrl: 'https://techdocs.akamai.com/cloud-computing/docs/object-storage',
  sources: [
    'https://techdocs.akamai.com/cloud-computing/docs/object-storage',
    'https://techdocs.akamai.com/cloud-computing/docs/access-buckets-and-files-through-urls',
    'https://www.linode.com/docs/products/storage/object-storage/guides/aws-cli/',
  ],
  guidance: [
    'Take the S3 endpoint host name shown in Cloud Manager and use the part before linodeobjects.com.',
    "Akamai's AWS CLI guide keeps the signing Region at us-east-1 for every data center.",
  ],
  limitations: [
    'Static website hosting is only available on legacy E0/E1 endpoints.',
    'Per-bucket request rate limits return 503 when exceeded.',
  ],
  capabilities: {
    versioning: supported(),
    objectLock: supported(),
    lifecycle: supported(),
    bucketPolicy: supported(),
    acl: supported(),
    website: partial('Legacy E0/E1 endpoints only.'),
    multipart: supported(),
  },
  // The dot in front demands a label before the domain, so a bucket subdomain matches but the bare
  // domain does not.
  recognises: ({ hostname }) => hostname.endsWith('.linodeobjects.com'),
  preset({ value }) {
    const prefix = checked(
      value,
      /^[a-z]{2}-[a-z]+-\d{1,3}$/,
      'Enter the endpoint prefix such as us-southeast-1, us-iad-18, or us-ord-10',
    );
    // The prefix goes into the host name only. For us-ord-10 the host is
    // us-ord-10.linodeobjects.com, while requests are still signed for us-east-1.
    return { endpoint: `https://${prefix}.linodeobjects.com`, region: 'us-east-1', forcePathStyle: false };
  },
};

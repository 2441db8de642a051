/*
 * Builds the Oracle Cloud endpoint from two typed values, the tenancy's namespace and the region.
 * Neither tells the other, which is why this provider has a `regionField` beside its first field.
 * `preset` checks both before it joins them into a host name, and `recognises` looks for the fixed
 * parts of that name.
 */
import { normalizeCompatibleRegion } from '../endpoint.ts';
import { partial, supported, unsupported } from './capabilityStatus.ts';
import { checked } from './presets.ts';
import type { CompatibleProvider } from './provider.ts';

export const oracleOci: CompatibleProvider = {
  id: 'oracle-oci',
  label: 'Oracle Cloud (OCI) S3 compatibility',
  kind: 'hosted',
  input: 'namespace',
  field: { label: 'Object Storage namespace', placeholder: 'your tenancy namespace', seed: '' },
  regionField: { label: 'OCI region identifier', placeholder: 'us-ashburn-1', seed: 'us-ashburn-1' },
  documentationUrl: 'https://docs.oracle.com/en-us/iaas/Content/Object/Tasks/s3compatibleapi.htm',
  sources: [
    'https://docs.oracle.com/en-us/iaas/Content/Object/Tasks/s3compatibleapi.htm',
    'https://docs.oracle.com/en-us/iaas/Content/Object/Tasks/s3compatibleapi_topic-Amazon_S3_Compatibility_API_Support.htm',
  ],
  guidance: [
    'Use a Customer Secret Key, not an API signing key.',
    'The signing Region must match the region in the endpoint.',
  ],
  limitations: [
    'Object ACLs are not used; access is controlled with OCI policies.',
    'Buckets are created in the compartment designated for the S3 API.',
  ],
  capabilities: {
    versioning: partial('Version IDs are supported; versioning configuration APIs are not listed.'),
    acl: unsupported('OCI does not use object ACLs.'),
    tagging: unsupported('Only bucket tagging APIs are listed.'),
    multipart: supported(),
    flexibleChecksums: partial(
      'DeleteObjects accepts Content-MD5, CRC32C or SHA256; trailing CRC32 checksums are validated only.',
    ),
  },
  // The ending alone would also take in Oracle hosts that do not speak the S3 protocol; the compat
  // label narrows it down.
  recognises: ({ hostname }) =>
    hostname.endsWith('.oci.customer-oci.com') && hostname.includes('compat.objectstorage.'),
  preset(input) {
    // No dots are allowed, so the namespace stays a single label of 1 to 63 characters in the host
    // name.
    const namespace = checked(
      input.value,
      /^[a-z0-9][a-z0-9-]{0,62}$/,
      'Enter the Object Storage namespace of your tenancy',
    );
    // Unlike `value`, the region may be undefined or in capitals, so it is normalized first:
    // US-Ashburn-1 becomes us-ashburn-1. An empty one already fails there, with the message about
    // the signing Region.
    const region = checked(
      normalizeCompatibleRegion(input.region),
      /^[a-z]{2}-[a-z]+-\d$/,
      'Enter an OCI region identifier such as us-ashburn-1',
    );
    // The same region goes into host and signature, which have to agree.
    return {
      endpoint: `https://${namespace}.compat.objectstorage.${region}.oci.customer-oci.com`,
      region,
      forcePathStyle: true,
    };
  },
};

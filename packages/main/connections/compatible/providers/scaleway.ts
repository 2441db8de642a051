/*
 * Describes Scaleway's hosted storage, for which the user gives just a region. The preset makes
 * both the endpoint and the signing Region from it, so the two cannot differ. In the other
 * direction, recognises leads from a host name back to this entry.
 */
import { supported } from './capabilityStatus.ts';
import { checked } from './presets.ts';
import type { CompatibleProvider } from './provider.ts';

export const scaleway: CompatibleProvider = {
  id: 'scaleway',
  label: 'Scaleway Object Storage',
  kind: 'hosted',
  input: 'region',
  field: { label: 'Scaleway region', placeholder: 'fr-par, nl-ams, pl-waw or it-mil', seed: 'fr-par' },
  documentationUrl: 'https://www.scaleway.com/en/docs/object-storage/api-cli/using-api-call-list/',
  sources: [
    'https://www.scaleway.com/en/docs/object-storage/api-cli/using-api-call-list/',
    'https://www.scaleway.com/en/docs/object-storage/api-cli/object-storage-aws-cli/',
    'https://www.scaleway.com/en/docs/object-storage/concepts/',
  ],
  guidance: [
    "Set the endpoint and signing Region of the bucket's region (for example fr-par).",
    'Scaleway supports both virtual-hosted and path-style requests.',
  ],
  limitations: ["Storage class names follow Scaleway's own tiers."],
  capabilities: {
    versioning: supported(),
    objectLock: supported(),
    lifecycle: supported(),
    cors: supported(),
    bucketPolicy: supported(),
    acl: supported(),
    tagging: supported(),
    website: supported(),
    multipart: supported(),
  },
  // The leading dot demands a whole label: s3.fr-par.scw.cloud matches, myscw.cloud does not.
  recognises: ({ hostname }) => hostname.endsWith('.scw.cloud'),
  preset({ value }) {
    // The region becomes part of a host name, so the anchored pattern leaves no room for a dot or
    // slash: fr-par fits, fr-par-1 does not.
    const region = checked(
      value,
      /^[a-z]{2}-[a-z]{3}$/,
      'Enter a Scaleway region such as fr-par, nl-ams, pl-waw, or it-mil',
    );
    return { endpoint: `https://s3.${region}.scw.cloud`, region, forcePathStyle: false };
  },
};

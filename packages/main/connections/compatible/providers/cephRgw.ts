/*
 * Covers Ceph gateways that users run themselves, so there is no fixed domain to build or to look
 * for. The address is taken as typed by the shared `selfHosted` preset, with us-east-1 where no
 * Region is given. Recognition is a guess from the host name or the port.
 */
import { partial, supported } from './capabilityStatus.ts';
import { selfHosted } from './presets.ts';
import type { CompatibleProvider } from './provider.ts';

export const cephRgw: CompatibleProvider = {
  id: 'ceph-rgw',
  label: 'Ceph RGW',
  kind: 'self-hosted',
  input: 'origin',
  field: {
    label: 'RADOS Gateway origin',
    placeholder: 'https://rgw.example.com',
    seed: 'http://127.0.0.1:7480',
  },
  documentationUrl: 'https://docs.ceph.com/en/latest/radosgw/s3/',
  sources: [
    'https://docs.ceph.com/en/latest/radosgw/s3/',
    'https://docs.ceph.com/en/latest/radosgw/frontends/',
  ],
  guidance: [
    'The default Beast frontend listens on port 7480.',
    "Use the zonegroup's api_name as the signing Region if your cluster enforces it.",
  ],
  limitations: [
    'Canned ACLs differ from AWS.',
    'Feature availability depends on the Ceph release and zone configuration.',
  ],
  capabilities: {
    versioning: supported(),
    lifecycle: supported(),
    bucketPolicy: supported(),
    acl: partial('A different set of canned ACLs.'),
    tagging: supported(),
    website: supported(),
    storageClasses: supported(),
    multipart: supported(),
  },
  // The word must stand alone between dots, hyphens or the ends: my-ceph.local matches,
  // cephalon.local does not. `URL.port` is a string, hence the quotes.
  recognises: ({ hostname, port }) =>
    /(?:^|[.-])(?:rgw|ceph|radosgw)(?:[.-]|$)/.test(hostname) || port === '7480',
  preset: selfHosted('us-east-1'),
};

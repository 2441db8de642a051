import { expect, it } from 'vitest';
import { buildCompatibleProviderPreset } from './buildPreset.ts';
import { detectCompatibleProvider } from './detect.ts';
import { COMPATIBLE_PROVIDERS } from './providers.ts';

const account = '0123456789abcdef0123456789abcdef';
const pathStyle = true;
const hostStyle = false;

const hosted: [string, string, string | undefined, string, string, boolean][] = [
  [
    'cloudflare-r2',
    ` ${account.toUpperCase()} `,
    undefined,
    `https://${account}.r2.cloudflarestorage.com`,
    'auto',
    pathStyle,
  ],
  [
    'cloudflare-r2-eu',
    account,
    undefined,
    `https://${account}.eu.r2.cloudflarestorage.com`,
    'auto',
    pathStyle,
  ],
  [
    'cloudflare-r2-fedramp',
    account,
    undefined,
    `https://${account}.fedramp.r2.cloudflarestorage.com`,
    'auto',
    pathStyle,
  ],
  [
    'backblaze-b2',
    'us-west-004',
    undefined,
    'https://s3.us-west-004.backblazeb2.com',
    'us-west-004',
    pathStyle,
  ],
  ['digitalocean-spaces', 'nyc3', undefined, 'https://nyc3.digitaloceanspaces.com', 'nyc3', hostStyle],
  ['wasabi', 'us-east-1', 'eu-west-1', 'https://s3.wasabisys.com', 'us-east-1', hostStyle],
  ['wasabi', 'eu-central-2', undefined, 'https://s3.eu-central-2.wasabisys.com', 'eu-central-2', hostStyle],
  ['tigris', '', undefined, 'https://t3.storage.dev', 'auto', hostStyle],
  ['hetzner', 'fsn1', undefined, 'https://fsn1.your-objectstorage.com', 'fsn1', pathStyle],
  ['scaleway', 'fr-par', undefined, 'https://s3.fr-par.scw.cloud', 'fr-par', hostStyle],
  ['ovhcloud', 'eu-west-par', undefined, 'https://s3.eu-west-par.io.cloud.ovh.net', 'eu-west-par', hostStyle],
  ['akamai-linode', 'us-iad-18', 'us-iad', 'https://us-iad-18.linodeobjects.com', 'us-east-1', hostStyle],
  [
    'oracle-oci',
    'axaxnpcrorw5',
    'US-Ashburn-1',
    'https://axaxnpcrorw5.compat.objectstorage.us-ashburn-1.oci.customer-oci.com',
    'us-ashburn-1',
    pathStyle,
  ],
  ['storj', '', undefined, 'https://gateway.storjshare.io', 'us-east-1', pathStyle],
  ['google-cloud-storage', '', undefined, 'https://storage.googleapis.com', 'auto', pathStyle],
  [
    'supabase',
    'abcdefghijklmnopqrst',
    undefined,
    'https://abcdefghijklmnopqrst.storage.supabase.co/storage/v1/s3',
    'us-east-1',
    pathStyle,
  ],
  [
    'supabase',
    'http://127.0.0.1:54321/rest?x',
    undefined,
    'http://127.0.0.1:54321/storage/v1/s3',
    'local',
    pathStyle,
  ],
  [
    'supabase',
    'https://data.example.com',
    'eu-west-1',
    'https://data.example.com/storage/v1/s3',
    'eu-west-1',
    pathStyle,
  ],
];

it.each(hosted)(
  'connects to %s with %s',
  (provider, value, typedRegion, endpoint, region, forcePathStyle) => {
    const preset = buildCompatibleProviderPreset(provider, value, typedRegion);
    const { id, label } = detectCompatibleProvider(endpoint);
    expect(preset).toEqual({ endpoint, region, forcePathStyle, label, provider });
    expect(id).toBe(provider);
  },
);

it('connects to a server of the user', () => {
  const connect = (provider: string, value: string, region?: string) => {
    const preset = buildCompatibleProviderPreset(provider, value, region);
    return [preset.endpoint, preset.region, preset.forcePathStyle];
  };
  expect(connect('garage', 'http://localhost:3900')).toEqual(['http://localhost:3900', 'garage', true]);
  for (const provider of ['minio', 'ceph-rgw', 'seaweedfs', 'rustfs']) {
    expect(connect(provider, 'https://S3.example.com/')).toEqual([
      'https://s3.example.com',
      'us-east-1',
      true,
    ]);
    expect(connect(provider, 'https://s3.example.com', 'Home')).toEqual([
      'https://s3.example.com',
      'home',
      true,
    ]);
  }
  expect(connect('idrive-e2', 'x1y2.example.com', 'us-va')).toEqual([
    'https://x1y2.example.com',
    'us-va',
    false,
  ]);
});

const region =
  'Signing Region may contain only letters, numbers, dots, underscores, and hyphens (63 characters maximum)';

it.each([
  ['custom', 'https://s3.example.com', undefined, 'Unknown S3-compatible provider preset'],
  ['cloudflare-r2', account.slice(1), undefined, 'Cloudflare Account ID must be 32 hexadecimal characters'],
  ['backblaze-b2', 'us-west-4', undefined, 'Enter a Backblaze B2 region such as us-west-004'],
  ['digitalocean-spaces', 'nyc', undefined, 'Enter a DigitalOcean datacenter such as nyc3, sfo3, or ams3'],
  ['wasabi', '', undefined, region],
  ['wasabi', 'europe', undefined, 'Enter a Wasabi region such as us-east-1 or eu-central-2'],
  ['hetzner', 'fsn1.example.com/', undefined, 'Enter a Hetzner location such as fsn1, nbg1, or hel1'],
  ['scaleway', 'paris', undefined, 'Enter a Scaleway region such as fr-par, nl-ams, pl-waw, or it-mil'],
  ['ovhcloud', 'g', undefined, 'Enter an OVHcloud region identifier such as gra, rbx, de, or eu-west-par'],
  [
    'akamai-linode',
    'us-iad',
    undefined,
    'Enter the endpoint prefix such as us-southeast-1, us-iad-18, or us-ord-10',
  ],
  ['oracle-oci', 'my.space', 'us-ashburn-1', 'Enter the Object Storage namespace of your tenancy'],
  ['oracle-oci', 'space', undefined, region],
  ['oracle-oci', 'space', 'ashburn', 'Enter an OCI region identifier such as us-ashburn-1'],
  [
    'supabase',
    'short',
    undefined,
    'Enter the Supabase project ref (letters and numbers from your project URL)',
  ],
  [
    'supabase',
    'http://data.example.com',
    undefined,
    'HTTPS is required except for a local loopback endpoint',
  ],
  ['idrive-e2', 'http://localhost:9000', 'us-va', 'IDrive e2 endpoints use HTTPS'],
  ['idrive-e2', 'x1y2.example.com', ' ', 'Enter the Region shown next to your IDrive e2 endpoint'],
  ['minio', 'http://minio.example.com', undefined, 'HTTPS is required except for a local loopback endpoint'],
  ['minio', 'http://localhost:9000', ' ', region],
])('refuses for %s the value %s and the Region %s', (provider, value, typedRegion, message) => {
  expect(() => buildCompatibleProviderPreset(provider, value, typedRegion)).toThrow(new Error(message));
});

it('accepts what stands in the fields at first', () => {
  for (const { id, field, regionField } of COMPATIBLE_PROVIDERS) {
    if (field?.seed)
      expect(buildCompatibleProviderPreset(id, field.seed, regionField?.seed).provider).toBe(id);
  }
});

/** What a field of a preset looks like, and the text that stands in it at first. */
interface PresetField {
  /**
   * Names the input on the screen. It says what to look up at the provider, as 's3_region from
   * garage.toml' does.
   */
  label: string;
  /**
   * Shown only while the input is empty and not a value itself, so it may be a description or a
   * list: Hetzner has 'fsn1, nbg1 or hel1' here but starts with 'fsn1'.
   */
  placeholder: string;
  seed: string;
}

/** A provider that the user can choose by name. The main process makes the endpoint from the fields. */
export interface CompatibleProviderPreset {
  /**
   * Must be unique, as the list compares it to find the chosen preset and uses it as a key. It is
   * also what the provider hints keep on the device: after an id is changed, hints with the old
   * one no longer match a preset and read as undefined.
   */
  id: string;
  /**
   * Nothing is looked up by it, so it can be reworded freely. For a preset without a first field
   * it also begins a sentence, as in 'Tigris uses a fixed endpoint', and should read well there.
   */
  label: string;
  /**
   * The list shows a preset under the tab with the same group, in the order of the array below. A
   * further group would need its own entry in providerGroupTabs, or its presets would not be
   * listed.
   */
  group: 'hosted' | 'self-hosted';
  /** Without one the provider has a single endpoint for everybody. */
  valueField?: PresetField;
  /** For the Region to sign with, where the first field does not tell it. */
  regionField?: PresetField;
}

/** The groups in which the providers are offered. */
export const providerGroupTabs: readonly { group: CompatibleProviderPreset['group']; title: string }[] = [
  { group: 'hosted', title: 'Hosted providers' },
  { group: 'self-hosted', title: 'Self-hosted servers' },
];

/**
 * The placeholder is not taken over as the seed. Wasabi therefore passes 'us-east-1' twice, to
 * have it both as the example and as the starting text, while the Region of IDrive e2 passes it
 * once and has it as the example only.
 */
const field = (label: string, placeholder: string, seed = ''): PresetField => ({ label, placeholder, seed });

/** The providers in the order in which they are offered. */
export const compatibleProviderPresets: readonly CompatibleProviderPreset[] = [
  {
    id: 'cloudflare-r2',
    label: 'Cloudflare R2',
    group: 'hosted',
    valueField: field('Cloudflare Account ID', '32-character account ID'),
  },
  {
    id: 'cloudflare-r2-eu',
    label: 'R2 EU',
    group: 'hosted',
    valueField: field('Cloudflare Account ID (EU jurisdiction)', '32-character account ID'),
  },
  {
    id: 'cloudflare-r2-fedramp',
    label: 'R2 FedRAMP',
    group: 'hosted',
    valueField: field('Cloudflare Account ID (FedRAMP jurisdiction)', '32-character account ID'),
  },
  {
    id: 'backblaze-b2',
    label: 'Backblaze B2',
    group: 'hosted',
    valueField: field('Backblaze B2 region', 'us-west-004', 'us-west-004'),
  },
  {
    id: 'digitalocean-spaces',
    label: 'DigitalOcean Spaces',
    group: 'hosted',
    valueField: field('DigitalOcean datacenter', 'nyc3', 'nyc3'),
  },
  {
    id: 'wasabi',
    label: 'Wasabi',
    group: 'hosted',
    valueField: field('Wasabi region', 'us-east-1', 'us-east-1'),
  },
  { id: 'tigris', label: 'Tigris', group: 'hosted' },
  {
    id: 'hetzner',
    label: 'Hetzner',
    group: 'hosted',
    valueField: field('Hetzner location', 'fsn1, nbg1 or hel1', 'fsn1'),
  },
  {
    id: 'scaleway',
    label: 'Scaleway',
    group: 'hosted',
    valueField: field('Scaleway region', 'fr-par, nl-ams, pl-waw or it-mil', 'fr-par'),
  },
  {
    id: 'ovhcloud',
    label: 'OVHcloud',
    group: 'hosted',
    valueField: field('OVHcloud region', 'gra, rbx, de, eu-west-par', 'gra'),
  },
  {
    id: 'idrive-e2',
    label: 'IDrive e2',
    group: 'hosted',
    valueField: field('IDrive e2 endpoint from your dashboard', 'https://<your-endpoint>'),
    regionField: field('Region shown with that endpoint', 'us-east-1'),
  },
  {
    id: 'akamai-linode',
    label: 'Akamai / Linode',
    group: 'hosted',
    valueField: field('Endpoint hostname prefix', 'us-southeast-1, us-iad-18, us-ord-10', 'us-southeast-1'),
  },
  {
    id: 'oracle-oci',
    label: 'Oracle OCI',
    group: 'hosted',
    valueField: field('Object Storage namespace', 'your tenancy namespace'),
    regionField: field('OCI region identifier', 'us-ashburn-1', 'us-ashburn-1'),
  },
  { id: 'storj', label: 'Storj', group: 'hosted' },
  { id: 'google-cloud-storage', label: 'Google Cloud Storage', group: 'hosted' },
  {
    id: 'supabase',
    label: 'Supabase',
    group: 'hosted',
    valueField: field('Supabase project ref (or local API URL)', 'abcdefghijklmnopqrst'),
    regionField: field('Project region', 'us-east-1', 'us-east-1'),
  },
  {
    id: 'minio',
    label: 'MinIO',
    group: 'self-hosted',
    valueField: field('MinIO origin', 'https://minio.example.com', 'http://127.0.0.1:9000'),
  },
  {
    id: 'garage',
    label: 'Garage',
    group: 'self-hosted',
    valueField: field('Garage S3 API origin', 'http://127.0.0.1:3900', 'http://127.0.0.1:3900'),
    regionField: field('s3_region from garage.toml', 'garage', 'garage'),
  },
  {
    id: 'ceph-rgw',
    label: 'Ceph RGW',
    group: 'self-hosted',
    valueField: field('RADOS Gateway origin', 'https://rgw.example.com', 'http://127.0.0.1:7480'),
    regionField: field('Zonegroup api_name', 'us-east-1', 'us-east-1'),
  },
  {
    id: 'seaweedfs',
    label: 'SeaweedFS',
    group: 'self-hosted',
    valueField: field('SeaweedFS S3 gateway origin', 'http://127.0.0.1:8333', 'http://127.0.0.1:8333'),
  },
  {
    id: 'rustfs',
    label: 'RustFS',
    group: 'self-hosted',
    valueField: field('RustFS origin', 'http://127.0.0.1:9000', 'http://127.0.0.1:9000'),
  },
];

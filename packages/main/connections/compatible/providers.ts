import {
  AWS_ONLY_CAPABILITIES,
  type CompatibleProfile,
  PROVIDER_CAPABILITIES,
} from '@corvane/bridge/connections/compatibleEndpoints.ts';
import { akamaiLinode } from './providers/akamaiLinode.ts';
import { backblazeB2 } from './providers/backblazeB2.ts';
import { cephRgw } from './providers/cephRgw.ts';
import { cloudflareR2, cloudflareR2Eu, cloudflareR2FedRamp } from './providers/cloudflareR2.ts';
import { digitaloceanSpaces } from './providers/digitaloceanSpaces.ts';
import { garage } from './providers/garage.ts';
import { googleCloudStorage } from './providers/googleCloudStorage.ts';
import { hetzner } from './providers/hetzner.ts';
import { idriveE2 } from './providers/idriveE2.ts';
import { minio } from './providers/minio.ts';
import { oracleOci } from './providers/oracleOci.ts';
import { ovhcloud } from './providers/ovhcloud.ts';
import type { CompatibleProvider, CompatibleProviderDefinition } from './providers/provider.ts';
import { rustfs } from './providers/rustfs.ts';
import { scaleway } from './providers/scaleway.ts';
import { seaweedfs } from './providers/seaweedfs.ts';
import { storj } from './providers/storj.ts';
import { supabase } from './providers/supabase.ts';
import { tigris } from './providers/tigris.ts';
import { wasabi } from './providers/wasabi.ts';

/**
 * The services and servers known by name. A new one is a file in providers/ and a line here, and for a server that
 * users run themselves also a line in detect.ts.
 */
export const COMPATIBLE_PROVIDERS: readonly CompatibleProvider[] = [
  cloudflareR2,
  cloudflareR2Eu,
  cloudflareR2FedRamp,
  backblazeB2,
  digitaloceanSpaces,
  wasabi,
  tigris,
  hetzner,
  scaleway,
  ovhcloud,
  idriveE2,
  akamaiLinode,
  oracleOci,
  storj,
  googleCloudStorage,
  supabase,
  minio,
  garage,
  cephRgw,
  seaweedfs,
  rustfs,
];

/** Stands for every compatible server that no provider above claims. */
export const CUSTOM_PROVIDER: CompatibleProviderDefinition = {
  id: 'custom',
  label: 'Custom S3-compatible service',
  kind: 'custom',
  input: 'origin',
  documentationUrl: 'https://docs.aws.amazon.com/AmazonS3/latest/API/Welcome.html',
  sources: [],
  guidance: [
    "Confirm the provider's signing Region and addressing style.",
    'Only ListBuckets is tested during connection; other operations remain unverified.',
  ],
  limitations: ['S3-compatible does not mean every AWS S3 API or header is implemented.'],
  capabilities: {},
};

/** Whether the user can choose a provider of that name. */
export function isCompatibleProviderPresetId(id: unknown): boolean {
  return COMPATIBLE_PROVIDERS.some((provider) => provider.id === id);
}

/** What is known of a provider; for any other id, what holds for every server. */
export function getCompatibleProviderDefinition(id: unknown): CompatibleProviderDefinition {
  return COMPATIBLE_PROVIDERS.find((provider) => provider.id === id) ?? CUSTOM_PROVIDER;
}

/** What the provider documents of each feature, in the order in which they are shown. */
export function compatibleCapabilityMatrix(id: unknown): CompatibleProfile['capabilities'] {
  const { capabilities } = getCompatibleProviderDefinition(id);
  return Object.fromEntries([
    ...PROVIDER_CAPABILITIES.map((name) => [name, { ...(capabilities[name] ?? { status: 'unknown' }) }]),
    ...AWS_ONLY_CAPABILITIES.map((name) => [
      name,
      { status: 'unsupported', note: 'Requires AWS-only services.' },
    ]),
  ]);
}

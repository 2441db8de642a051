import type { CompatibleProfile } from '@corvane/bridge/connections/compatibleEndpoints.ts';
import { COMPATIBLE_CHECKSUM_POLICY } from './checksumPolicy.ts';
import { cephRgw } from './providers/cephRgw.ts';
import { garage } from './providers/garage.ts';
import { minio } from './providers/minio.ts';
import { rustfs } from './providers/rustfs.ts';
import { seaweedfs } from './providers/seaweedfs.ts';
import {
  COMPATIBLE_PROVIDERS,
  compatibleCapabilityMatrix,
  getCompatibleProviderDefinition,
  isCompatibleProviderPresetId,
} from './providers.ts';

const hostedProviders = COMPATIBLE_PROVIDERS.filter(({ kind }) => kind === 'hosted');

/** The plainest signs first: MinIO comes last, for it stands for any other server on this machine. */
const selfHostedProviders = [garage, seaweedfs, rustfs, cephRgw, minio];

const COMMON_AWS_ONLY = [
  'IAM and Access Analyzer',
  'CloudTrail and Cost Explorer',
  'S3 Control, Storage Lens, Tables, Vectors, and Access Grants',
];

/**
 * What is known of the provider behind an endpoint. `providerHint` is the preset that the user chose: it counts
 * only for servers with an address of the user's own, so it never renames a service whose host is known.
 */
export function detectCompatibleProvider(value: unknown, providerHint?: string): CompatibleProfile {
  const endpoint = URL.parse(String(value ?? '').trim());
  const recognisedAmong = (providers: typeof hostedProviders) =>
    endpoint?.hostname ? providers.find((provider) => provider.recognises?.(endpoint)) : undefined;

  const hosted = recognisedAmong(hostedProviders);
  if (hosted) return profileFor(hosted.id, 'detected');
  const hinted = getCompatibleProviderDefinition(providerHint);
  if (isCompatibleProviderPresetId(providerHint) && hinted.input === 'origin') {
    return profileFor(hinted.id, 'selected');
  }
  const selfHosted = recognisedAmong(selfHostedProviders);
  return selfHosted ? profileFor(selfHosted.id, 'detected') : profileFor('custom', 'custom');
}

function profileFor(id: string, confidence: CompatibleProfile['confidence']): CompatibleProfile {
  const { label, kind, documentationUrl, sources, guidance, limitations } =
    getCompatibleProviderDefinition(id);
  return {
    id,
    label,
    kind,
    documentationUrl,
    sources: [...sources],
    confidence,
    guidance: [...guidance],
    limitations: [...limitations, ...COMMON_AWS_ONLY],
    capabilities: compatibleCapabilityMatrix(id),
    checksumPolicy: COMPATIBLE_CHECKSUM_POLICY,
  };
}

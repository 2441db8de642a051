import type { CompatiblePresetResult } from '@corvane/bridge/connections/compatibleEndpoints.ts';
import { normalizeCompatibleEndpoint, normalizeCompatibleRegion } from './endpoint.ts';
import { COMPATIBLE_PROVIDERS } from './providers.ts';

/** The connection to a provider from the one or two values that the user typed, or what is wrong with them. */
export function buildCompatibleProviderPreset(
  provider: unknown,
  providerValue: unknown,
  providerRegion?: string,
): CompatiblePresetResult {
  const chosen = COMPATIBLE_PROVIDERS.find(({ id }) => id === provider);
  if (!chosen) throw new Error('Unknown S3-compatible provider preset');
  const typed = typeof providerValue === 'string' ? providerValue.trim() : '';
  const { endpoint, region, forcePathStyle } = chosen.preset({
    value: typed.toLowerCase(),
    typed,
    region: providerRegion,
  });
  return {
    ...normalizeCompatibleEndpoint(endpoint, forcePathStyle),
    region: normalizeCompatibleRegion(region),
    label: chosen.label,
    provider: chosen.id,
  };
}

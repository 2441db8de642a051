import type { DistributionConfig } from '@aws-sdk/client-cloudfront';
import { NormalizedSchema } from '@smithy/core/schema';
import { requireInput } from '../../requests/inputs.ts';
import { isRecord } from '../../requests/isRecord.ts';
import { requireKnown } from './requireKnown.ts';

/** Takes a whole configuration from the window. */
export async function readDistributionConfig(config: unknown): Promise<DistributionConfig> {
  requireInput(isRecord(config) && Object.keys(config).length, 'Distribution configuration is required');
  // Loaded by now: who is asked has a client of it.
  const { DistributionConfig$ } = await import('@aws-sdk/client-cloudfront');
  requireKnown(config, NormalizedSchema.of(DistributionConfig$));
  return config as unknown as DistributionConfig;
}

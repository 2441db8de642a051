import type { DistributionConfig } from '@aws-sdk/client-cloudfront';
import type { PlannedFix } from './site.ts';

/** A fix as users read of it first. */
export type NamedFix = Pick<PlannedFix, 'id' | 'title' | 'summary'> & Partial<Pick<PlannedFix, 'warnings'>>;

/** A fix that only needs another configuration of the distribution. */
export function updateOf(
  fix: NamedFix,
  changes: PlannedFix['changes'],
  config: DistributionConfig,
): PlannedFix {
  return {
    warnings: [],
    ...fix,
    changes,
    permissions: ['cloudfront:UpdateDistribution'],
    steps: [{ kind: 'update-distribution', config }],
  };
}

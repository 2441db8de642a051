import { dataOf, useRead } from '../../requests/index.ts';
import { cacheRulesOf } from './cacheRules.ts';

/** By which rules a distribution keeps what it has fetched. */
export function useCacheRules(distributionId: string) {
  const reading = useRead({
    key: ['cloudFront', 'distribution', distributionId],
    request: () => api.getDistribution(distributionId),
    isGlobal: true,
  });
  // Who may not see these still sees the rules.
  const policies = useRead({
    key: ['cloudFront', 'specialistResources'],
    request: () => api.listCloudFrontSpecialistResources(),
    isGlobal: true,
  });
  const config = dataOf(reading)?.distribution.DistributionConfig;
  return { reading, rules: config && cacheRulesOf(config, dataOf(policies)?.cachePolicies) };
}

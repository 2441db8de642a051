import type { DistributionConfig } from '@corvane/bridge/delivery/distributions.ts';
import type { CachePolicy, SpecialistLists } from '@corvane/bridge/delivery/specialistResources.ts';
import { wildcardPattern } from '../../text/wildcardPattern.ts';

/** What beside its path makes a request another one, so that CloudFront keeps a copy for each. */
export interface Counted {
  query: boolean;
  cookies: boolean;
  headers: readonly string[];
}

/** How CloudFront treats the paths of a pattern. */
export interface CacheRule {
  /** "*" for all paths without a rule before it. */
  pattern: string;
  policy: string;
  /** In seconds; nothing where the policy could not be read. */
  kept: { least: number; usual: number; most: number } | undefined;
  counted: Counted | undefined;
}

interface Behavior {
  PathPattern?: string;
  CachePolicyId?: string;
  MinTTL?: number;
  DefaultTTL?: number;
  MaxTTL?: number;
  /** Of distributions from before there were policies. */
  ForwardedValues?: {
    QueryString?: boolean;
    Cookies?: { Forward?: string };
    Headers?: { Items?: string[] };
  };
}

/** The rules of a distribution in the order in which CloudFront tries them. */
export function cacheRulesOf(
  config: DistributionConfig,
  policies: SpecialistLists['cachePolicies'] | undefined,
): CacheRule[] {
  const { Items = [] } = (config.CacheBehaviors ?? {}) as { Items?: Behavior[] };
  const all = [...Items, { ...(config.DefaultCacheBehavior as Behavior), PathPattern: '*' }];
  return all.map(({ PathPattern: pattern = '*', CachePolicyId: id, ForwardedValues: old, ...times }) => {
    if (old)
      return {
        pattern,
        policy: 'Settings of its own',
        kept: timesOf(times),
        counted: {
          query: !!old.QueryString,
          cookies: isCounted(old.Cookies?.Forward),
          headers: old.Headers?.Items ?? [],
        },
      };
    const found = policies?.find(({ CachePolicy }) => CachePolicy?.Id === id)?.CachePolicy?.CachePolicyConfig;
    const parameters = found?.ParametersInCacheKeyAndForwardedToOrigin;
    return {
      pattern,
      policy: found?.Name ?? id ?? 'None',
      kept: found && timesOf(found),
      counted: found && {
        query: isCounted(parameters?.QueryStringsConfig?.QueryStringBehavior),
        cookies: isCounted(parameters?.CookiesConfig?.CookieBehavior),
        headers: parameters?.HeadersConfig?.Headers?.Items ?? [],
      },
    };
  });
}

const timesOf = ({ MinTTL = 0, DefaultTTL = 86_400, MaxTTL = 31_536_000 }: CachePolicy) => ({
  least: MinTTL,
  usual: DefaultTTL,
  most: MaxTTL,
});
const isCounted = (behavior = 'none') => behavior !== 'none';

/** The rule by which CloudFront serves a path. */
export function cacheRuleFor(rules: readonly CacheRule[], path: string): CacheRule | undefined {
  const asked = path.startsWith('/') ? path : `/${path}`;
  return rules.find(({ pattern }) =>
    wildcardPattern(pattern.replace(/^\/?/, '/'), true, 's').test(asked.replace(/[?#].*/s, '')),
  );
}

const units = [
  [86_400, 'day'],
  [3600, 'hour'],
  [60, 'minute'],
  [1, 'second'],
] as const;

/** As in "1 day" and "90 minutes". */
export function formatSeconds(seconds: number): string {
  const [size, unit] = units.find(([each]) => seconds >= each && seconds % each === 0) ?? units[3];
  const count = seconds / size;
  return `${count.toLocaleString()} ${unit}${count === 1 ? '' : 's'}`;
}

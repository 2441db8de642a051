/*
 * Checks the plain functions behind the cache panels: how a configuration becomes rules, which
 * rule takes a path, how seconds are worded and which reasons a log row yields. The first two
 * tests share `rules`, built once from `config` and `policy`.
 */
import { expect, test } from 'vitest';
import { cacheRuleFor, cacheRulesOf, formatSeconds } from './cacheRules.ts';
import { explainCacheMiss } from './explainCacheMiss.ts';

/**
 * One behavior for each way to get a rule: settings of its own, a policy that is not in the list
 * (P2) and one that is (P1).
 */
const config = {
  DefaultCacheBehavior: { CachePolicyId: 'P1' },
  CacheBehaviors: {
    Quantity: 2,
    Items: [
      {
        PathPattern: '*.css',
        ForwardedValues: { QueryString: true, Cookies: { Forward: 'none' } },
        MinTTL: 5,
      },
      { PathPattern: 'api/*', CachePolicyId: 'P2' },
    ],
  },
};
const policy = {
  Name: 'Long',
  DefaultTTL: 3600,
  ParametersInCacheKeyAndForwardedToOrigin: { CookiesConfig: { CookieBehavior: 'whitelist' } },
};
const rules = cacheRulesOf(config, [{ CachePolicy: { Id: 'P1', CachePolicyConfig: policy } }]);

test('each rule says how long CloudFront keeps its paths, and what tells their requests apart', () => {
  // The default behavior must come last, since its '*' fits every path and would hide the rules
  // after it.
  expect(rules).toMatchObject([
    { pattern: '*.css', kept: { least: 5 }, counted: { query: true, cookies: false } },
    { pattern: 'api/*', policy: 'P2', kept: undefined, counted: undefined },
    { pattern: '*', policy: 'Long', kept: { usual: 3600 }, counted: { query: false, cookies: true } },
  ]);
});

test.each([
  ['/a/b.css?v=1', '*.css'],
  ['api/users', 'api/*'],
  ['/', '*'],
  ['/docs/api/', '*'],
])('for %s the rule %s holds', (path, pattern) => {
  expect(cacheRuleFor(rules, path)?.pattern).toBe(pattern);
});

// 5400 is no whole number of hours (1800 remain), so minutes are used; 0 fits no unit and falls
// back to seconds.
test.each([
  [86_400, '1 day'],
  [5400, '90 minutes'],
  [0, '0 seconds'],
])('%i seconds are %s', (seconds, text) => expect(formatSeconds(seconds)).toBe(text));

const miss = { 'x-edge-detailed-result-type': 'Miss', 'cs-uri-query': '…', 'cs(Cookie)': '…' };
test.each([
  [undefined, {}, ['Choose a recent']],
  [miss, undefined, ['This request carried a query string', 'This request carried cookies']],
  [miss, { query: false, cookies: true }, ['This request carried cookies']],
  [miss, { query: false, cookies: false }, ['The log confirms a cache miss']],
  [
    { ...miss, 'x-edge-detailed-result-type': 'RefreshHit' },
    { query: false, cookies: false },
    ['CloudFront revalidated'],
  ],
  [{ 'x-edge-result-type': 'Error' }, {}, ['Edge result was Error']],
  [{ 'x-edge-result-type': 'Hit', 'cs-uri-query': '-' }, {}, ['The selected request result was Hit']],
])('why a page was not in the cache: %#', (row, counted, beginnings) => {
  // Only the beginnings are compared, but the number and order of the reasons must match too.
  expect(explainCacheMiss(row, counted)).toEqual(
    beginnings.map((beginning) => expect.stringMatching(`^${beginning}`)),
  );
});

import { isDeepStrictEqual } from 'node:util';

/**
 * Whether the rules of a bucket are the wanted ones, by their ids and by what `contentOf` tells of the rest. Their order says
 * nothing, and those without an id may have got one: servers sort rules and give ids.
 */
export function areSameRules<Rule extends { ID?: string | undefined }>(
  found: readonly Rule[],
  wanted: readonly Rule[],
  contentOf: (rule: Rule) => string,
): boolean {
  const ids = new Set(wanted.map(({ ID }) => ID));
  const keysOf = (rules: readonly Rule[]) =>
    rules.map((rule) => JSON.stringify([ids.has(rule.ID) ? rule.ID : undefined, contentOf(rule)])).sort();
  return isDeepStrictEqual(keysOf(found), keysOf(wanted));
}

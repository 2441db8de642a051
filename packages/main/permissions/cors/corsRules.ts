import { isDeepStrictEqual } from 'node:util';
import type { CorsRule } from '@corvane/bridge/permissions/cors.ts';
import { requireInput } from '../../requests/inputs.ts';
import { isRecord } from '../../requests/isRecord.ts';

const lists = ['AllowedHeaders', 'AllowedMethods', 'AllowedOrigins', 'ExposeHeaders'];
const names = [...lists, 'ID', 'MaxAgeSeconds'];

/**
 * Refuses what the AWS SDK would drop without a word, such as a misspelt name, or take for a list of letters. All else S3
 * judges.
 */
export function requireCorsRules(rules: unknown): asserts rules is CorsRule[] {
  requireInput(Array.isArray(rules) && rules.every(isRecord), 'CORS rules must be a list of records.');
  for (const [name, value] of rules.flatMap((rule) => Object.entries(rule))) {
    const isList = Array.isArray(value) && value.every((each) => typeof each === 'string');
    requireInput(isList || !lists.includes(name), `${name} of a CORS rule must be a list of texts.`);
    requireInput(
      names.includes(name),
      `A CORS rule has no ${JSON.stringify(name)}. It consists of ${names.join(', ')}.`,
    );
  }
}

/** Whether two lists have the same rules in the same order: a browser gets the answer of the first that fits. */
export function areSameCorsRules(some: readonly CorsRule[], others: readonly CorsRule[]): boolean {
  const isEmpty = (part: unknown) => part === '' || (Array.isArray(part) && !part.length);
  const partsOf = (rule: Record<string, unknown>) =>
    names.map((name) => (isEmpty(rule[name]) ? undefined : rule[name]));
  const contentOf = (rules: readonly CorsRule[]) => rules.map((rule) => partsOf({ ...rule }));
  return isDeepStrictEqual(contentOf(some), contentOf(others));
}

import { isRecord } from '../../../requests/isRecord.ts';

type Test = (operand: string, value: string) => boolean;

/** What rules can ask of a value, by the names that EventBridge has for it. */
const operators: Record<string, Test> = {
  prefix: (operand, value) => value.startsWith(operand),
  suffix: (operand, value) => value.endsWith(operand),
  wildcard: (operand, value) => wildcardToRegExp(operand).test(value),
  'equals-ignore-case': (operand, value) => operand.toLowerCase() === value.toLowerCase(),
};

/** Whether one entry of a rule's list admits a value. What is not known here admits none. */
export function patternValueMatches(matcher: unknown, value: string): boolean {
  if (typeof matcher === 'string') return matcher === value;
  if (!isRecord(matcher)) return false;
  for (const side of ['prefix', 'suffix'] as const) {
    if (!Object.hasOwn(matcher, side)) continue;
    const operand = matcher[side];
    if (typeof operand === 'string') return operators[side]!(operand, value);
    const folded = isRecord(operand) ? operand['equals-ignore-case'] : undefined;
    return typeof folded === 'string' && operators[side]!(folded.toLowerCase(), value.toLowerCase());
  }
  for (const name of ['wildcard', 'equals-ignore-case']) {
    const operand = matcher[name];
    if (typeof operand === 'string') return operators[name]!(operand, value);
  }
  if (typeof matcher.exists === 'boolean') return matcher.exists;
  return Object.hasOwn(matcher, 'anything-but') && isOther(matcher['anything-but'], value);
}

function isOther(excluded: unknown, value: string): boolean {
  if (typeof excluded === 'string') return excluded !== value;
  if (Array.isArray(excluded)) return excluded.every((each) => typeof each === 'string' && each !== value);
  const [name = '', operands] = isRecord(excluded) ? (Object.entries(excluded)[0] ?? []) : [];
  const test = Object.hasOwn(operators, name) && operators[name];
  return !!test && [operands].flat().every((operand) => typeof operand === 'string' && !test(operand, value));
}

/** A star stands for any text, and a backslash makes what follows it plain. */
function wildcardToRegExp(wildcard: string): RegExp {
  const source = wildcard.replace(/\\([\s\S])|([\s\S])/g, (_, escaped: string | undefined, plain: string) =>
    plain === '*' ? '[\\s\\S]*' : RegExp.escape(escaped ?? plain),
  );
  return new RegExp(`^${source}$`);
}

/** What an entry asks of keys, in words; nothing for what is none. */
export function describeKeyMatcher(matcher: unknown): string | undefined {
  if (typeof matcher === 'string') return `key is ${matcher}`;
  if (typeof matcher !== 'object' || matcher === null) return undefined;
  const { prefix, suffix, wildcard } = matcher as Record<string, unknown>;
  if (typeof prefix === 'string') return `starts with ${prefix}`;
  if (typeof suffix === 'string') return `ends with ${suffix}`;
  if (typeof wildcard === 'string') return `matches ${wildcard}`;
  return JSON.stringify(matcher);
}

import { type Comparison, fieldNames } from './compareField.ts';
import { type FilterToken, readFilterTokens } from './filterTokens.ts';

/** What a filter is made into, such as a predicate. */
export interface FilterMaker<Made> {
  allOf(conditions: Made[]): Made;
  anyOf(choices: Made[]): Made;
  not(condition: Made): Made;
  /** Fails when the field cannot be compared so. */
  compare(field: string, comparison: Comparison, value: string): Made;
}

/** How many words a filter may have: more could nest deeper than the stack allows. */
const maxTokens = 500;
const loneField = new RegExp(`^(?:${fieldNames.join('|')})(?!\\S)`, 'i');

/**
 * Reads the filter language: comparisons of a field with a value, joined by AND, OR, NOT and parentheses. Text without
 * a field is looked for in the name. Nothing comes of an empty filter.
 */
export function parseFilter<Made>(filter: string, make: FilterMaker<Made>): Made | undefined {
  const tokens = readFilterTokens(filter);
  if (tokens.length > maxTokens) throw new Error('The filter is too long');
  if (!tokens.length) return undefined;
  let position = 0;
  const take = (kind: FilterToken['kind']) => {
    const isNext = tokens[position]?.kind === kind;
    if (isNext) position++;
    return isNext;
  };
  const unexpected = (token?: FilterToken) => new Error(`Unexpected token: ${token?.source}`);

  const parseAny = (): Made => {
    const choices = [parseAll()];
    while (take('OR')) choices.push(parseAll());
    return choices.length === 1 ? choices[0]! : make.anyOf(choices);
  };

  const parseAll = (): Made => {
    const conditions = [parseOne()];
    while (take('AND')) conditions.push(parseOne());
    return conditions.length === 1 ? conditions[0]! : make.allOf(conditions);
  };

  const parseOne = (): Made => {
    const token = tokens[position++];
    switch (token?.kind) {
      case undefined:
        throw new Error('Unexpected end of expression');
      case 'NOT':
        return make.not(parseOne());
      case '(': {
        if (take(')')) throw new Error('Empty expression');
        const inner = parseAny();
        if (position === tokens.length) throw new Error('Missing closing parenthesis');
        if (!take(')')) throw unexpected(tokens[position]);
        return inner;
      }
      case 'field': {
        const { source, field, comparison } = token;
        const value = tokens[position++];
        if (value?.kind !== 'text') throw new Error(`Expected value after '${source} ${comparison}'`);
        return make.compare(field, comparison, value.value);
      }
      case 'text': {
        const { value, isQuoted } = token;
        const [field] = (!isQuoted && loneField.exec(value)) || [];
        if (field) throw new Error(`Expected operator after '${field}'`);
        if (!isQuoted && /^([:=<>]|!=)/.test(value)) throw unexpected(token);
        return make.compare('name', ':', value);
      }
      default:
        throw unexpected(token);
    }
  };

  const made = parseAny();
  if (position < tokens.length) throw unexpected(tokens[position]);
  return made;
}

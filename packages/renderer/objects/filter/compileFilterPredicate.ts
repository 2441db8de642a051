import { messageOf } from '../../answers/messageOf.ts';
import { compareField, type FilterPredicate, fieldNames } from './compareField.ts';
import { type FilterToken, readFilterTokens } from './filterTokens.ts';

/** A filter as it was typed, ready to be asked about each item; or what is wrong with it. */
type CompiledFilter = { ok: true; predicate: FilterPredicate } | { ok: false; error: string };

/** How many words a filter may have: more could nest deeper than the stack allows. */
const maxTokens = 500;
const loneField = new RegExp(`^(?:${fieldNames.join('|')})(?!\\S)`, 'i');

/**
 * Reads the filter language: comparisons of a field with a value, joined by AND, OR, NOT and parentheses. Text without
 * a field is looked for in the shown name.
 */
export function compileFilterPredicate(filter: string): CompiledFilter {
  try {
    const tokens = readFilterTokens(filter);
    if (tokens.length > maxTokens) throw new Error('The filter is too long');
    return { ok: true, predicate: tokens.length ? parse(tokens) : () => true };
  } catch (error) {
    return { ok: false, error: messageOf(error, 'Invalid expression') };
  }
}

function parse(tokens: FilterToken[]): FilterPredicate {
  let position = 0;
  const take = (kind: FilterToken['kind']) => {
    const isNext = tokens[position]?.kind === kind;
    if (isNext) position++;
    return isNext;
  };
  const unexpected = (token?: FilterToken) => new Error(`Unexpected token: ${token?.source}`);

  const parseAny = (): FilterPredicate => {
    const choices = [parseAll()];
    while (take('OR')) choices.push(parseAll());
    return choices.length === 1 ? choices[0]! : (item) => choices.some((matches) => matches(item));
  };

  const parseAll = (): FilterPredicate => {
    const conditions = [parseOne()];
    while (take('AND')) conditions.push(parseOne());
    return conditions.length === 1 ? conditions[0]! : (item) => conditions.every((matches) => matches(item));
  };

  const parseOne = (): FilterPredicate => {
    const token = tokens[position++];
    switch (token?.kind) {
      case undefined:
        throw new Error('Unexpected end of expression');
      case 'NOT': {
        const matches = parseOne();
        return (item) => !matches(item);
      }
      case '(': {
        if (take(')')) throw new Error('Empty expression');
        const matches = parseAny();
        if (position === tokens.length) throw new Error('Missing closing parenthesis');
        if (!take(')')) throw unexpected(tokens[position]);
        return matches;
      }
      case 'field': {
        const { source, field, comparison } = token;
        const value = tokens[position++];
        if (value?.kind !== 'text') throw new Error(`Expected value after '${source} ${comparison}'`);
        return compareField(field, comparison, value.value);
      }
      case 'text': {
        const { value, isQuoted } = token;
        const [field] = (!isQuoted && loneField.exec(value)) || [];
        if (field) throw new Error(`Expected operator after '${field}'`);
        if (!isQuoted && /^([:=<>]|!=)/.test(value)) throw unexpected(token);
        return compareField('name', ':', value);
      }
      default:
        throw unexpected(token);
    }
  };

  const predicate = parseAny();
  if (position < tokens.length) throw unexpected(tokens[position]);
  return predicate;
}

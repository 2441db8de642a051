import { messageOf } from '../../answers/messageOf.ts';
import { compareField, type FilterPredicate } from './compareField.ts';
import { type FilterMaker, parseFilter } from './parseFilter.ts';

/** A filter as it was typed, ready to be asked about each item; or what is wrong with it. */
type CompiledFilter = { ok: true; predicate: FilterPredicate } | { ok: false; error: string };

const predicates: FilterMaker<FilterPredicate> = {
  allOf: (conditions) => (item) => conditions.every((matches) => matches(item)),
  anyOf: (choices) => (item) => choices.some((matches) => matches(item)),
  not: (matches) => (item) => !matches(item),
  compare: compareField,
};

/** Makes a filter ready for the items that are loaded. */
export function compileFilterPredicate(filter: string): CompiledFilter {
  try {
    return { ok: true, predicate: parseFilter(filter, predicates) ?? (() => true) };
  } catch (error) {
    return { ok: false, error: messageOf(error, 'Invalid expression') };
  }
}

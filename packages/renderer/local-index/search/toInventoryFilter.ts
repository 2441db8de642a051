/*
 * Turns the text of a filter into the tree of conditions the index is asked with. The shared
 * parser reads the text and calls the maker for each comparison and each logical step, so this
 * code only decides what the pieces become. Sizes and times pass through one more step, because a
 * single written value can cover a span.
 */
import type { Comparison, InventoryFilter } from '@corvane/bridge/local-index/inventoryFilter.ts';
import { type FilterMaker, parseFilter, readModified, readSize } from '../../objects/index.ts';

type Symbol = Parameters<FilterMaker<unknown>['compare']>[1];

/**
 * The colon counts as equality here, which holds for sizes and times; for keys, compare handles it
 * before this table is used.
 */
const operators: Record<Symbol, Comparison> = {
  ':': 'equals',
  '=': 'equals',
  '!=': 'notEquals',
  '<': 'lessThan',
  '>': 'greaterThan',
  '<=': 'atMost',
  '>=': 'atLeast',
};

const maker: FilterMaker<InventoryFilter> = {
  allOf: (children) => ({ kind: 'allOf', children }),
  anyOf: (children) => ({ kind: 'anyOf', children }),
  not: (child) => ({ kind: 'negation', child }),
  compare(field, comparison, value) {
    if (field === 'size') return compareSpan('size', comparison, readSize(value));
    if (field === 'modified') return compareSpan('lastModified', comparison, readModified(comparison, value));
    if (field === 'type') {
      if (!/^(file|folder)$/i.test(value)) throw new Error(`'${value}' is not a type: file or folder`);
      // The two tests cancel out when both are true: 'type != folder' gives true !== true, so
      // isFolder must equal false, while 'type != file' gives true.
      const isFolder = (value.toLowerCase() === 'folder') !== (comparison === '!=');
      return { kind: 'condition', column: 'isFolder', operator: 'equals', value: isFolder };
    }
    if (field === 'class') {
      const operator = comparison === '!=' ? 'notEquals' : 'equals';
      return { kind: 'condition', column: 'storageClass', operator, value };
    }
    // Only the colon looks for a pattern or a piece of the name. With '=' the value is compared as
    // written, even if it holds a star.
    const pattern = /[*?]/.test(value) ? 'glob' : 'contains';
    const operator = comparison === ':' ? pattern : operators[comparison];
    return { kind: 'condition', column: 'key', operator, value };
  },
};

/** What the index is asked for a filter in the language of the object list; nothing for an empty one. Fails on what is wrong in it. */
export function toInventoryFilter(filter: string): InventoryFilter | undefined {
  return parseFilter(filter, maker);
}

/** A day stands for all its moments. */
function compareSpan(
  column: 'size' | 'lastModified',
  comparison: Symbol,
  { first, last }: { first: number; last: number },
): InventoryFilter {
  const test = (operator: Comparison, value: number): InventoryFilter => ({
    kind: 'condition',
    column,
    operator,
    value,
  });
  const operator = operators[comparison];
  // A span of one value needs no bounds and keeps its operator, as 'size > 2KB' does with 2048.
  if (first === last) return test(operator, first);
  if (operator === 'equals')
    return { kind: 'allOf', children: [test('atLeast', first), test('atMost', last)] };
  if (operator === 'notEquals')
    return { kind: 'anyOf', children: [test('lessThan', first), test('greaterThan', last)] };
  // Picks the edge that keeps the whole span on the right side: '>' and '<=' take its last moment,
  // '<' and '>=' its first. So 'modified > 2026-07-31' begins after that day's last millisecond.
  return test(operator, operator === 'lessThan' || operator === 'atLeast' ? first : last);
}

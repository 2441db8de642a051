import type { SQLInputValue } from 'node:sqlite';
import type { InventoryFilter } from '@corvane/bridge/local-index/inventoryFilter.ts';
import { fieldsOf } from '../../requests/isRecord.ts';
import { escapeLike } from './rareWords.ts';

/** A condition, whose values are bound where it has question marks. */
export interface CompiledFilter {
  condition: string;
  values: SQLInputValue[];
}

const comparisons = new Map([
  ['equals', '='],
  ['notEquals', '<>'],
  ['lessThan', '<'],
  ['atMost', '<='],
  ['greaterThan', '>'],
  ['atLeast', '>='],
]);

/** Makes LIKE patterns: there the letters A to Z count in both cases. */
const patterns = new Map<unknown, (value: string) => string>([
  ['contains', (value) => `%${escapeLike(value)}%`],
  ['startsWith', (value) => `${escapeLike(value)}%`],
  ['glob', (value) => escapeLike(value).replaceAll('*', '%').replaceAll('?', '_')],
]);

const flags = new Map<unknown, string>([
  ['isFolder', "(substr(key, -1) = '/')"],
  ['isLatest', 'is_latest'],
  ['isDeleteMarker', 'is_delete_marker'],
]);

/**
 * Makes a condition of a filter, of which nothing is known but that it came from outside. Columns and operators are those
 * written here, and every value is bound. Fails on anything else.
 */
export function compileInventoryFilter(filter: unknown): CompiledFilter {
  const node = fieldsOf(filter);
  if (node.kind === 'condition') return compileCondition(node);
  if (node.kind === 'negation') {
    const { condition, values } = compileInventoryFilter(node.child);
    return { condition: `NOT (${condition})`, values };
  }
  const isList = node.kind === 'allOf' || node.kind === 'anyOf';
  if (!isList || !Array.isArray(node.children) || !node.children.length) {
    throw new Error('This filter is incomplete, or of a kind that the index does not know.');
  }
  const children = node.children.map(compileInventoryFilter);
  return {
    condition: children
      .map(({ condition }) => `(${condition})`)
      .join(node.kind === 'allOf' ? ' AND ' : ' OR '),
    values: children.flatMap(({ values }) => values),
  };
}

function compileCondition({ column, operator, value }: Record<string, unknown>): CompiledFilter {
  const comparison = comparisons.get(operator as string);
  if (column === 'key' && typeof value === 'string') {
    if (comparison) return { condition: `key ${comparison} ?`, values: [value] };
    const toPattern = patterns.get(operator);
    if (toPattern) return { condition: "key LIKE ? ESCAPE '\\'", values: [toPattern(value)] };
  }
  if ((column === 'size' || column === 'lastModified') && Number.isFinite(value) && comparison) {
    const name = column === 'size' ? 'size' : 'last_modified';
    return { condition: `${name} ${comparison} ?`, values: [value as number] };
  }
  const isEquality = operator === 'equals' || operator === 'notEquals';
  if (column === 'storageClass' && typeof value === 'string' && isEquality) {
    return { condition: `upper(coalesce(storage_class, '')) ${comparison} upper(?)`, values: [value] };
  }
  const flag = flags.get(column);
  if (flag && typeof value === 'boolean' && operator === 'equals') {
    return { condition: `${flag} = ?`, values: [Number(value)] };
  }
  throw new Error(`The index cannot filter by ${String(column)} ${String(operator)} ${String(value)}.`);
}

/** The texts that every key has which a filter lets through. */
export function textsIn(filter: InventoryFilter): string[] {
  if (filter.kind === 'allOf') return filter.children.flatMap(textsIn);
  const isText = filter.kind === 'condition' && filter.column === 'key' && filter.operator === 'contains';
  return isText ? [filter.value as string] : [];
}

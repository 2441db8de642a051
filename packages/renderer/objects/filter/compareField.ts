import { wildcardPattern } from '../../text/wildcardPattern.ts';
import type { ObjectListItem } from '../../window/index.ts';

export type FilterPredicate = (item: ObjectListItem) => boolean;
export type Comparison = ':' | '=' | '!=' | '<' | '>' | '<=' | '>=';
type Compare = (comparison: Comparison, value: string) => FilterPredicate;

const fields = new Map<string, Compare>([
  ['name', compareName],
  ['key', (comparison, value) => compareText(comparison, value, ({ key }) => key)],
  ['size', (comparison, value) => compareNumber(comparison, readSize(value), sizeOf)],
  ['modified', (comparison, value) => compareNumber(comparison, readModified(comparison, value), modifiedAt)],
  ['type', compareType],
  ['class', (comparison, value) => compareText(comparison, value, ({ storageClass }) => storageClass)],
]);

/** What can be compared. */
export const fieldNames: readonly string[] = [...fields.keys()];

/** Tells for each item whether its field compares so with the value; items without the field never do. */
export function compareField(field: string, comparison: Comparison, value: string): FilterPredicate {
  return fields.get(field)!(comparison, value);
}

function compareText(
  comparison: Comparison,
  value: string,
  read: (item: ObjectListItem) => string | undefined,
): FilterPredicate {
  if (comparison !== ':' && comparison !== '=' && comparison !== '!=')
    throw new Error(`Text can be compared with : and = and !=, not with ${comparison}`);
  const pattern = wildcardPattern(value, comparison !== ':');
  const expected = comparison !== '!=';
  return (item) => {
    const text = read(item);
    return text !== undefined && pattern.test(text) === expected;
  };
}

/** A folder's name is found with and without the "/" at its end. */
function compareName(comparison: Comparison, value: string): FilterPredicate {
  return compareText(comparison, value, ({ displayName, isFolder }) =>
    isFolder && !value.endsWith('/') ? displayName.slice(0, -1) : displayName,
  );
}

function compareType(comparison: Comparison, value: string): FilterPredicate {
  if (!/^(file|folder)$/i.test(value)) throw new Error(`'${value}' is not a type: file or folder`);
  return compareText(comparison === ':' ? '=' : comparison, value, ({ isFolder }) =>
    isFolder ? 'folder' : 'file',
  );
}

/** A number, or for a day all its milliseconds. */
interface Span {
  first: number;
  last: number;
}

function compareNumber(
  comparison: Comparison,
  { first, last }: Span,
  read: (item: ObjectListItem) => number | undefined,
): FilterPredicate {
  const compare: Record<Comparison, (number: number) => boolean> = {
    ':': (number) => number >= first && number <= last,
    '=': (number) => number >= first && number <= last,
    '!=': (number) => number < first || number > last,
    '<': (number) => number < first,
    '>': (number) => number > last,
    '<=': (number) => number <= last,
    '>=': (number) => number >= first,
  };
  const matches = compare[comparison];
  return (item) => {
    const number = read(item);
    return number !== undefined && matches(number);
  };
}

function sizeOf({ isFolder, size }: ObjectListItem): number | undefined {
  return isFolder ? undefined : size;
}

/** The bytes of a size such as "100MB". */
export function readSize(value: string): Span {
  const [, number, unit = ''] = /^(\d+(?:\.\d+)?)\s*([KMGT]?)B?$/i.exec(value) ?? [];
  if (!number) throw new Error(`'${value}' is not a size such as 100MB`);
  const bytes = Number(number) * 1024 ** ' KMGT'.indexOf(unit.toUpperCase() || ' ');
  return { first: bytes, last: bytes };
}

const dayMs = 24 * 60 * 60 * 1000;
const ageUnits: Record<string, number> = { h: dayMs / 24, d: dayMs, w: 7 * dayMs, y: 365 * dayMs };

/** A day, or for an age the moment that long ago: what is older was modified before it. */
export function readModified(comparison: Comparison, value: string): Span {
  const [, count, unit] = /^(\d+)\s*([hdwy])$/i.exec(value) ?? [];
  if (!count) return readDay(value);
  if (!/[<>]/.test(comparison)) throw new Error(`An age such as ${value} needs < or >`);
  const moment = Date.now() - Number(count) * ageUnits[unit!.toLowerCase()]!;
  return { first: moment, last: moment };
}

function modifiedAt({ lastModified }: ObjectListItem): number | undefined {
  return lastModified?.getTime();
}

/** The local day, as the list shows it. */
function readDay(value: string): Span {
  const [, year = 0, month = 0, day = 0] = (/^(\d{4})-(\d\d)-(\d\d)$/.exec(value) ?? []).map(Number);
  const start = new Date(year, month - 1, day);
  // A day that the month does not have is one of another month.
  if (start.getMonth() !== month - 1)
    throw new Error(`'${value}' is neither a date such as 2026-07-31 nor an age such as 30d`);
  return { first: start.getTime(), last: new Date(year, month - 1, day + 1).getTime() - 1 };
}

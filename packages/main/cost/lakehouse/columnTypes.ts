import type { TableColumn } from '@corvane/bridge/cost/glue.ts';

/** A `double` keeps as many digits. */
const exactDigits = 15;

/**
 * The type that a value can be read as without losing anything of it; nothing for an empty one. Zeros at the beginning are
 * part of a postcode or a phone number, so such a one is text.
 */
function typeOfValue(text: string): string | undefined {
  if (text === '') return undefined;
  if (/^(true|false)$/i.test(text)) return 'boolean';
  if (/^(0|-?[1-9]\d*)$/.test(text))
    return BigInt.asIntN(64, BigInt(text)) === BigInt(text) ? 'bigint' : 'string';
  if (/^-?(0|[1-9]\d*)\.\d+$/.test(text)) return digitsOf(text) <= exactDigits ? 'double' : 'string';
  if (/^\d{4}-\d\d-\d\d$/.test(text)) return isMoment(text) ? 'date' : 'string';
  if (/^\d{4}-\d\d-\d\d \d\d:\d\d:\d\d(\.\d{1,9})?$/.test(text))
    return isMoment(text) ? 'timestamp' : 'string';
  return 'string';
}

const digitsOf = (number: string) => number.replace(/\D/g, '').replace(/^0+/, '').length;
const isMoment = (text: string) => {
  const date = new Date(`${text.slice(0, 10)}T00:00:00Z`);
  return !Number.isNaN(date.getTime()) && date.toISOString().startsWith(text.slice(0, 10));
};

/** The type that holds all of these values as they are. */
function typeOfColumn(values: readonly string[]): string {
  const types = new Set(values.flatMap((value) => typeOfValue(value) ?? []));
  const [only = 'string'] = types;
  if (types.size <= 1) return only;
  const areNumbers = types.size === 2 && types.has('bigint') && types.has('double');
  return areNumbers && values.every((value) => digitsOf(value) <= exactDigits) ? 'double' : 'string';
}

/** Whether a row can only hold names: some value, and none that is no text, missing or there twice. */
export function canBeNames(row: readonly string[]): boolean {
  const names = new Set(row.map((name) => name.trim().toLowerCase()));
  return names.size === row.length && row.every((name) => typeOfValue(name.trim()) === 'string');
}

/** Names that queries need not quote, each once. */
export function columnNames(given: readonly string[]): string[] {
  const names: string[] = [];
  for (const [place, name] of given.entries()) {
    const plain = name
      .trim()
      .toLowerCase()
      .replace(/[^a-z0-9_]+/g, '_')
      .replace(/^_+|_+$/g, '');
    const first = plain || `column_${place + 1}`;
    let free = first;
    for (let count = 2; names.includes(free); count++) free = `${first}_${count}`;
    names.push(free);
  }
  return names;
}

/** Puts a type to each name, by the values in its place of each row. */
export function typeColumns(names: readonly string[], rows: readonly (readonly string[])[]): TableColumn[] {
  return names.map((name, place) => ({ name, type: typeOfColumn(rows.map((row) => row[place] ?? '')) }));
}

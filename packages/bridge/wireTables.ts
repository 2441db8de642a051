/**
 * How long lists of like records cross: column by column, each field's name once. The browser takes a large text in
 * slowly, and a page of a thousand objects is a third as long this way.
 */
export type Table = [rows: number, fields: string[], columns: Column[]];

type Column =
  /** The value that all rows have. */
  | ['all', unknown]
  | ['dates', number[]]
  /** Texts without the beginning that they share. */
  | ['texts', string, string[]]
  | ['each', unknown];

type Row = Record<string, unknown>;
type Convert = (value: unknown) => unknown;

const fewestRows = 16;

/** Makes tables of a list, one for each run of records with the same fields; nothing when that would not pay. */
export function toTables(list: readonly unknown[], pack: Convert): Table[] | undefined {
  if (list.length < fewestRows) return undefined;
  const runs: { fields: string[]; rows: Row[] }[] = [];
  let run: (typeof runs)[number] | undefined;
  for (const item of list) {
    if (!isRow(item)) return undefined;
    const fields = fieldsOf(item);
    if (!run || !isSame(run.fields, fields)) {
      if (runs.length > list.length / fewestRows) return undefined;
      run = { fields, rows: [] };
      runs.push(run);
    }
    run.rows.push(item);
  }
  return runs.map(({ fields, rows }) => [
    rows.length,
    fields,
    fields.map((field) => toColumn(rows, field, pack)),
  ]);
}

export function fromTables(tables: readonly Table[], unpack: Convert): Row[] {
  return tables.flatMap(([length, fields, columns]) => {
    const rows = Array.from({ length }, (): Row => ({}));
    for (const [index, field] of fields.entries()) {
      const values = fromColumn(columns[index]!, length, unpack);
      for (let row = 0; row < length; row++) setField(rows[row]!, field, values[row]);
    }
    return rows;
  });
}

/** Sets a field, also one whose name would otherwise change the record's prototype. */
export function setField(record: Row, field: string, value: unknown): void {
  if (field !== '__proto__') record[field] = value;
  else Object.defineProperty(record, field, { value, enumerable: true, configurable: true, writable: true });
}

function isRow(value: unknown): value is Row {
  return (
    typeof value === 'object' &&
    value !== null &&
    !Array.isArray(value) &&
    !(value instanceof Date || value instanceof ArrayBuffer || ArrayBuffer.isView(value))
  );
}

function fieldsOf(row: Row): string[] {
  const fields = Object.keys(row);
  for (const field of fields) {
    if (row[field] === undefined) return fields.filter((each) => row[each] !== undefined);
  }
  return fields;
}

function isSame(some: readonly string[], others: readonly string[]): boolean {
  if (some.length !== others.length) return false;
  for (let index = 0; index < some.length; index++) if (some[index] !== others[index]) return false;
  return true;
}

function toColumn(rows: readonly Row[], field: string, pack: Convert): Column {
  const first = rows[0]![field];
  const values: unknown[] = [];
  let [isAll, isTexts, isDates] = [typeof first !== 'object', true, true];
  for (const row of rows) {
    const value = row[field];
    values.push(value);
    isAll &&= Object.is(value, first);
    isTexts &&= typeof value === 'string';
    isDates &&= value instanceof Date && !Number.isNaN(value.getTime());
  }
  if (isAll) return ['all', pack(first)];
  if (isDates) return ['dates', (values as Date[]).map(Number)];
  if (!isTexts) return ['each', pack(values)];
  const start = sharedStart(values as string[]);
  return ['texts', start, (values as string[]).map((text) => text.slice(start.length))];
}

function fromColumn(column: Column, length: number, unpack: Convert): unknown[] {
  switch (column[0]) {
    case 'all':
      return Array(length).fill(unpack(column[1]));
    case 'dates':
      return column[1].map((time) => new Date(time));
    case 'texts':
      return column[2].map((text) => column[1] + text);
    case 'each':
      return unpack(column[1]) as unknown[];
  }
}

function sharedStart(texts: readonly string[]): string {
  let start = texts[0]!;
  for (const text of texts) while (!text.startsWith(start)) start = start.slice(0, -1);
  return start;
}

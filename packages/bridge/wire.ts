import { fromTables, setField, type Table, toTables } from './wireTables.ts';

/**
 * How a value crosses between window and main process: as JSON, in which an object with the single key `$`
 * stands for what JSON cannot say, or says at length. Written for speed, since whole listings pass through it: values
 * without dates or bytes are neither copied on the way out nor walked on the way in.
 */
type Tagged =
  | { $: ['date', number | null] }
  | { $: ['bytes', string] }
  | { $: ['number', string] }
  | { $: ['bigint', string] }
  | { $: ['absent'] }
  | { $: ['tables', Table[]] }
  | { $: ['plain', unknown] };

/** The text that stands for a value. Fields that are undefined are left out, as if absent. */
export function encode(value: unknown): string {
  return JSON.stringify(pack(value));
}

/** The value that a text stands for. */
export function decode(text: string): unknown {
  const value: unknown = JSON.parse(text);
  return text.includes('"$":[') ? unpack(value) : value;
}

function pack(value: unknown): unknown {
  switch (typeof value) {
    case 'string':
    case 'boolean':
      return value;
    case 'number':
      return Number.isFinite(value) && !Object.is(value, -0)
        ? value
        : tag({ $: ['number', numberText(value)] });
    case 'bigint':
      return tag({ $: ['bigint', String(value)] });
    case 'undefined':
      return tag({ $: ['absent'] });
    case 'object':
      return value === null ? null : packObject(value);
    default:
      throw new TypeError(`A ${typeof value} cannot be sent between window and main process.`);
  }
}

function packObject(value: object): unknown {
  if (Array.isArray(value)) return packArray(value);
  if (value instanceof Date) {
    const time = value.getTime();
    return tag({ $: ['date', Number.isNaN(time) ? null : time] });
  }
  if (value instanceof ArrayBuffer) return tag({ $: ['bytes', toBase64(new Uint8Array(value))] });
  if (ArrayBuffer.isView(value)) {
    return tag({ $: ['bytes', toBase64(new Uint8Array(value.buffer, value.byteOffset, value.byteLength))] });
  }
  return packRecord(value as Record<string, unknown>);
}

function packArray(list: readonly unknown[]): unknown {
  const tables = toTables(list, pack);
  if (tables) return tag({ $: ['tables', tables] });
  let copy: unknown[] | undefined;
  for (let index = 0; index < list.length; index++) {
    const item = list[index];
    const packed = pack(item);
    if (packed !== item || item === undefined) {
      copy ??= list.slice();
      copy[index] = packed;
    }
  }
  return copy ?? list;
}

function packRecord(record: Record<string, unknown>): unknown {
  // JSON.stringify would ask a toJSON method; a copy has none.
  let copy = 'toJSON' in record ? { ...record } : undefined;
  const keys = Object.keys(record);
  for (const key of keys) {
    const item = record[key];
    if (item === undefined) continue;
    const packed = pack(item);
    if (packed === item) continue;
    copy ??= { ...record };
    setField(copy, key, packed);
  }
  const plain = copy ?? record;
  return keys.length === 1 && keys[0] === '$' ? tag({ $: ['plain', plain.$] }) : plain;
}

function tag(value: Tagged): Tagged {
  return value;
}

function unpack(value: unknown): unknown {
  if (typeof value !== 'object' || value === null) return value;
  if (Array.isArray(value)) {
    for (let index = 0; index < value.length; index++) value[index] = unpack(value[index]);
    return value;
  }
  const record = value as Record<string, unknown>;
  const keys = Object.keys(record);
  if (keys.length === 1 && keys[0] === '$') return untag(record as Tagged);
  for (const key of keys) {
    const item = record[key];
    const unpacked = unpack(item);
    if (unpacked !== item) setField(record, key, unpacked);
  }
  return record;
}

function untag({ $: [kind, content] }: Tagged): unknown {
  switch (kind) {
    case 'date':
      return new Date(content ?? Number.NaN);
    case 'bytes':
      return fromBase64(content);
    case 'number':
      return Number(content);
    case 'bigint':
      return BigInt(content);
    case 'absent':
      return undefined;
    case 'tables':
      return fromTables(content, unpack);
    case 'plain':
      return { $: unpack(content) };
  }
}

function numberText(value: number): string {
  return Object.is(value, -0) ? '-0' : String(value);
}

const chunk = 0x8000;

function toBase64(bytes: Uint8Array): string {
  let text = '';
  for (let start = 0; start < bytes.length; start += chunk) {
    text += String.fromCharCode(...bytes.subarray(start, start + chunk));
  }
  return btoa(text);
}

function fromBase64(text: string): Uint8Array {
  const binary = atob(text);
  const bytes = new Uint8Array(binary.length);
  for (let index = 0; index < binary.length; index++) bytes[index] = binary.charCodeAt(index);
  return bytes;
}

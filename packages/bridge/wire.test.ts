/*
 * Checks the round trip through encode and decode: what plain JSON would lose comes back intact,
 * and long lists of like records travel as tables.
 */
import { expect, it } from 'vitest';
import { decode, encode } from './wire.ts';

const values = [
  'text',
  0,
  -0,
  Number.NaN,
  Number.NEGATIVE_INFINITY,
  10n,
  null,
  undefined,
  new Date(5),
  new Date(Number.NaN),
  new Uint8Array([0, 255]),
  [1, undefined, [new Date(0)]],
  { list: [{ at: new Date(1) }], size: 3 },
  // What looks like the code's own signs.
  { $: ['date', 5] },
  { $: { $: new Date(3) } },
  { $: 1, other: ['"$":['] },
  Object.fromEntries([['__proto__', { at: new Date(4) }]]),
];

it('brings values across as they are, together and alone', () => {
  expect(decode(encode(values))).toStrictEqual(values);
  // Alone, undefined must still give a text, {"$":["absent"]}, where JSON.stringify by itself
  // would return undefined.
  expect(values.map((value) => decode(encode(value)))).toStrictEqual(values);
});

it('leaves out absent fields, and sends no more of a buffer than its own part', () => {
  // The view shares its ArrayBuffer with the bytes after it; only "sec" may become c2Vj.
  const memory = Buffer.from('secret');
  expect(encode({ part: memory.subarray(0, 3), absent: undefined })).toBe('{"part":{"$":["bytes","c2Vj"]}}');
});

it('asks no object how it wants to be written', () => {
  expect(decode(encode({ toJSON: 'data', a: 1 }))).toEqual({ toJSON: 'data', a: 1 });
  expect(() => encode({ run() {} })).toThrow('A function cannot be sent');
});

it('writes the fields of long lists once', () => {
  const folders = Array.from({ length: 20 }, (_, index) => ({
    key: `photos/${index}/`,
    size: 0,
    isFolder: true,
  }));
  const objects = Array.from({ length: 100 }, (_, index) => ({
    key: `photos/😀${index}.jpg`,
    at: new Date(index),
    size: index % 2 ? index : -0,
    isFolder: false,
    tags: index % 3 ? [{ name: 'a' }] : null,
    ['__proto__']: 1,
  }));
  // The 1 is no record, so toTables gives up and every item repeats its field names.
  const mixed = [...objects, 1, new Date(2), null];
  // Folders and objects differ in fields, which makes three runs and so three tables; the empty
  // records come back from their row count alone.
  const listing = { objects: [...folders, ...objects, ...folders], mixed, none: Array(20).fill({}) };
  expect(decode(encode(listing))).toStrictEqual(listing);
  const text = encode(objects.map((object) => ({ ...object, storageClass: undefined })));
  expect(text.length).toBeLessThan(encode(mixed).length / 2);
  expect(decode(text)).toStrictEqual(objects);
});

/*
 * Checks how `everyPage` walks a listing: it hands on pages in order, asks again where deleting
 * has moved the entries up, and gives up on a server that never comes to an end. The first and
 * last tests go through `read`, whose pages are numbered from 0; the second has a list of its own
 * that shrinks as the loop deletes from it.
 */
import { expect, test } from 'vitest';
import { everyPage } from './everyPage.ts';

/** Lists numbered pages; each leads to the next by a new text, whatever it holds. */
const read = async (entriesOf: (page: number) => string[], pages = Number.POSITIVE_INFINITY) => {
  const read: string[][] = [];
  const list = async (place = 0) => ({
    entries: entriesOf(place).map((Key) => ({ Key })),
    next: place + 1 < pages ? place + 1 : undefined,
  });
  for await (const entries of everyPage(list)) read.push(entries.map(({ Key }) => Key));
  return read;
};

test('every page comes once, and empty ones between them end nothing', async () => {
  const pages = [['a', 'b'], [], [], ['c'], []];
  expect(await read((page) => pages[page]!, pages.length)).toEqual(pages);
});

test('the next page is asked for while one is deleted, and again where it brings the same', async () => {
  const [left, asked, found] = [['a', 'b', 'c', 'd', 'e'], [] as string[], [] as string[]];
  // This server does not care where it is to go on.
  const list = async (place = 'start') => {
    // While a and b are handed out, the second request still finds them, so a third one has to
    // bring c and d.
    asked.push(place);
    const entries = left.slice(0, 2).map((Key) => ({ Key }));
    return { entries, next: left.length > 2 ? `behind ${entries[1]?.Key}` : undefined };
  };
  for await (const entries of everyPage(list)) {
    found.push(...entries.map(({ Key }) => Key), `(${asked.length} asked)`);
    left.splice(0, entries.length);
  }
  expect(found).toEqual(['a', 'b', '(2 asked)', 'c', 'd', '(4 asked)', 'e', '(5 asked)']);
});

// The circle has 7 pages behind 5 others: "again 0" is kept from the eighth page and comes back as
// the fifteenth.
test.each([
  ['the same page', () => ['a', 'b']],
  ['a circle of pages', (page: number) => [page < 5 ? `start ${page}` : `again ${page % 7}`]],
  ['empty pages', () => []],
])('a listing that goes on for ever is refused: %s', async (_, entriesOf) => {
  await expect(read(entriesOf)).rejects.toMatchObject({
    code: 'InvalidResponse',
    message: expect.stringContaining('The listing does not end'),
  });
});

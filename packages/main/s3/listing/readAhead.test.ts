/*
 * Walks through a made-up folder of ten pages and checks which requests reading ahead causes, and
 * when a page fetched in advance is dropped. Each test has its own folder, whose `asked` logs the
 * tokens in the order of the requests. Only `performance` is faked, as the pause is measured with
 * it: time stands still until a test moves it, while promises go on as usual.
 */
import type { ListObjectsRequest, ObjectListing } from '@corvane/bridge/objects/browsing.ts';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { readAhead } from './readAhead.ts';

beforeEach(() => void vi.useFakeTimers({ toFake: ['performance'] }));
afterEach(() => void vi.useRealTimers());

/** A folder of ten pages, with the tokens that were asked for; `fails` lets the next request fail. */
function tenPages() {
  const asked: string[] = [];
  const folder = { asked, fails: false };
  const list = readAhead(async ({ continuationToken = '1' }): Promise<ObjectListing> => {
    asked.push(continuationToken);
    if (folder.fails) {
      folder.fails = false;
      return { success: false, error: 'Slow down', code: 'SlowDown', objects: [] };
    }
    const page = Number(continuationToken);
    return {
      success: true,
      objects: [{ key: `page ${page}`, size: 0, isFolder: false }],
      isTruncated: page < 10,
      ...(page < 10 && { nextContinuationToken: String(page + 1) }),
    };
  });
  const read = async (continuationToken?: string, more: Partial<ListObjectsRequest> = {}) => {
    const reply = await list({ bucketName: 'photos', continuationToken, ...more });
    return reply.success ? reply.objects[0]?.key : reply.error;
  };
  return { folder, asked, read };
}

it('reads one page ahead from the third in a row, and each page once', async () => {
  const { asked, read } = tenPages();
  const seen = [await read(), await read('2')];
  expect(asked).toEqual(['1', '2']);
  for (let page = 3; page <= 10; page += 1) {
    seen.push(await read(String(page)));
    // After page 3 four pages are asked for, after page 9 all ten; page 10 names no next token, so
    // the count ends there.
    expect(asked).toHaveLength(Math.min(page + 1, 10));
  }
  expect(seen).toEqual(Array.from({ length: 10 }, (_, index) => `page ${index + 1}`));
  expect(asked).toEqual(Array.from({ length: 10 }, (_, index) => String(index + 1)));
});

it('asks anew after a pause, for another folder, from the start, and when reading ahead failed', async () => {
  const { folder, asked, read } = tenPages();
  // Page 4 is already read ahead when this ends. With the log cleared, a '4' in it afterwards
  // means a second request.
  const walk = async () => {
    for (const page of [undefined, '2', '3']) await read(page);
    asked.length = 0;
  };
  await walk();
  vi.advanceTimersByTime(600);
  expect([await read('4'), asked]).toEqual(['page 4', ['4']]);
  await walk();
  expect([await read('4', { prefix: 'other/' }), asked]).toEqual(['page 4', ['4']]);
  await walk();
  expect([await read(), await read('4'), asked]).toEqual(['page 1', 'page 4', ['1', '4']]);
  for (const page of [undefined, '2']) await read(page);
  // Not awaited yet: one microtask later page 3 is asked for and page 4 is not, so the failure
  // hits only the request ahead.
  const third = read('3');
  await Promise.resolve();
  folder.fails = true;
  await third;
  asked.length = 0;
  // Page 4 is the fourth in a row here, so page 5 is asked for as well; only the first request
  // matters.
  expect([await read('4'), asked[0]]).toEqual(['page 4', '4']);
});

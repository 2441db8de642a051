/*
 * Checks how pages are joined, and the three ways in which reading them must fail instead of
 * returning part of a list.
 */
import { expect, test } from 'vitest';
import { RequestFailure } from './answerOf.ts';
import { collectAllPages } from './collectAllPages.ts';

test('collects what stands on all pages', async () => {
  // The empty marker on the second page ends the reading.
  const pages = {
    first: { success: true, functions: [1, 2], nextMarker: 'second' },
    second: { success: true, functions: [3], nextMarker: '' },
  } as const;
  // The first call comes without a cursor, so the default picks the first page.
  const read = async (cursor = 'first') => pages[cursor as keyof typeof pages];
  expect(await collectAllPages(read, 'functions', 2, 'nextMarker')).toEqual([1, 2, 3]);
  await expect(collectAllPages(read, 'functions', 1, 'nextMarker')).rejects.toThrow(
    'functions inventory exceeded 1 pages',
  );
});

test('ends where a service leads round and round', async () => {
  // The first page records the cursor; the second brings it again and fails, long before the page
  // limit.
  const read = async () => ({ success: true, indexes: [1], nextToken: 'same' }) as const;
  await expect(collectAllPages(read, 'indexes')).rejects.toThrow(
    'Service returned a repeated indexes cursor',
  );
});

test('fails with the reason and code of the page that failed', async () => {
  // The empty error text makes the fallback sentence appear.
  const read = async () => ({ success: false, error: '', code: 'AccessDenied' }) as const;
  const failure = await collectAllPages(read, 'documents').catch((error) => error);
  expect(failure).toBeInstanceOf(RequestFailure);
  expect(failure).toMatchObject({ message: 'Could not load documents', code: 'AccessDenied' });
});

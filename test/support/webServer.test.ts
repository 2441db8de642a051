/*
 * Checks the test web server through real `fetch` calls, with faults queued in `next` before the
 * request that takes them.
 */
import { expect, it } from 'vitest';
import { startWebServer } from './webServer.ts';

it('answers ranges as web servers do', async () => {
  const lastModified = 'Thu, 01 Jan 2026 00:00:00 GMT';
  const web = await startWebServer({ content: 'abcdef', etag: '"1"', lastModified });
  const get = async (headers: Record<string, string>) => {
    const response = await fetch(web.origin, { headers });
    return [response.status, response.headers.get('content-range'), await response.text()];
  };
  expect(await get({})).toEqual([200, null, 'abcdef']);
  expect(await get({ Range: 'bytes=2-' })).toEqual([206, 'bytes 2-5/6', 'cdef']);
  expect(await get({ Range: 'bytes=2-3', 'If-Range': lastModified })).toEqual([206, 'bytes 2-3/6', 'cd']);
  // The tag differs from `"1"`, so the range is dropped and all six bytes come with 200.
  expect(await get({ Range: 'bytes=2-', 'If-Range': '"2"' })).toEqual([200, null, 'abcdef']);
  // Start 6 equals the length, so no byte is left to send.
  expect(await get({ Range: 'bytes=6-' })).toEqual([416, 'bytes */6', '']);
  expect(web.requests).toHaveLength(5);
});

it('holds an answer back until it is released', async () => {
  const web = await startWebServer({ content: 'abcdef' });
  web.next.push({ holdAfter: 2 });
  const { body } = await fetch(web.otherOrigin);
  const reader = body!.pipeThrough(new TextDecoderStream()).getReader();
  expect(await reader.read()).toEqual({ done: false, value: 'ab' });
  // `release` wakes only answers that already wait; called too early, it would be lost and the
  // next read would hang.
  await web.held();
  web.release();
  expect(await reader.read()).toEqual({ done: false, value: 'cdef' });
});

it.each([{ cutAfter: 2 }, { cutAfter: 0 }])('breaks the connection: %j', async (fault) => {
  // Without a length, only the missing final chunk shows that the body was cut short.
  const web = await startWebServer({ content: 'abcdef', hasNoLength: true });
  web.next.push(fault);
  await expect(fetch(web.origin).then((response) => response.text())).rejects.toThrow();
});

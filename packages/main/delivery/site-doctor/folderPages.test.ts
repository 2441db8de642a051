/*
 * Runs the CloudFront function's source text in a fresh V8 context and compares what it answers
 * for sample addresses. The helper builds the viewer request and folds both possible results, a
 * request passed on or a redirect, into one string.
 */
import { runInNewContext } from 'node:vm';
import { expect, test } from 'vitest';
import { folderPages } from './folderPages.ts';

type Query = Record<string, { value: string; multiValue?: { value: string }[] }>;

/** What CloudFront gets of the function for an address. */
function ask(uri: string, querystring: Query = {}): string {
  const request = { method: 'GET', uri, querystring, headers: { host: { value: 'example.com' } } };
  const {
    statusCode,
    headers,
    uri: asked,
  } = runInNewContext(`${folderPages}\nhandler(event)`, { event: { request } });
  // Only a redirect has a status code. A request passed on shows its address, rewritten or not.
  return statusCode ? `${statusCode} ${headers.location.value}` : asked;
}

test.each([
  ['/', '/'],
  ['/docs/', '/docs/index.html'],
  ['/docs/v1.2/', '/docs/v1.2/index.html'],
  ['/docs/a%20b.css', '/docs/a%20b.css'],
  ['/v1.2/docs', '302 https://example.com/v1.2/docs/'],
  ['/.well-known/apple-app-site-association', '/.well-known/apple-app-site-association'],
  // Browsers take the beginning for another server's name, unless their own stands before it.
  ['//evil.com/x', '302 https://example.com//evil.com/x/'],
])('visitors of %s get %s', (uri, shown) => {
  expect(ask(uri)).toBe(shown);
});

test('what stands behind the question mark stays', () => {
  // The second value stays encoded: as a plain “&” it would split the query.
  const tags = { value: 'a', multiValue: [{ value: 'a' }, { value: 'b%26' }] };
  expect(ask('/docs', { tag: tags, print: { value: '' } })).toBe(
    '302 https://example.com/docs/?tag=a&tag=b%26&print',
  );
});

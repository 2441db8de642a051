/*
 * Checks how a stored type and a key's ending together decide the type, and whether that type can
 * be shown.
 */
import { expect, it } from 'vitest';
import { charsetOf, isPreviewable, mimeOf } from './contentType.ts';

// A generic type gives way to the ending, but application/pdf wins over "a.txt". In "v1.2/csv" the
// dot belongs to the folder, so the type stays generic.
it.each([
  ['text/plain; charset = "ISO-8859-1"', 'a', 'text/plain', 'ISO-8859-1', true],
  ['Application/Octet-Stream', 'report.csv', 'text/csv', undefined, true],
  ['application/octet-stream', 'v1.2/csv', 'application/octet-stream', undefined, false],
  ['binary/octet-stream', 'photo.JPG', 'image/jpeg', undefined, true],
  [undefined, 'data.unheard-of', undefined, undefined, false],
  ['application/pdf', 'a.txt', 'application/pdf', undefined, false],
  ['image/,<script>', 'a.png', 'image/,<script>', undefined, false],
  ['text/', 'a', 'text/', undefined, false],
])('takes %s of %s for %s', (contentType, key, mime, charset, previewable) => {
  const type = mimeOf(contentType, key);
  expect([type, charsetOf(contentType), isPreviewable(type)]).toEqual([mime, charset, previewable]);
});

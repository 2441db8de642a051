import { expect, test } from 'vitest';
import { isShortened, shownAddress } from './shownAddress.ts';

test.each([
  ['https://example.com/a/b.zip', 'https://example.com/a/b.zip', false],
  ['https://example.com/b.zip?X-Amz-Signature=secret#page', 'https://example.com/b.zip?…', true],
  ['https://ann:secret@example.com:8443/b.zip', 'https://…@example.com:8443/b.zip', true],
  ['https://example.com/b.zip?…', 'https://example.com/b.zip?…', true],
  ['https://example.com/wait….zip?key=secret', 'https://example.com/wait%E2%80%A6.zip?…', true],
  ['C:\\films\\b.zip', 'C:\\films\\b.zip', false],
  ['/home/ann/b.zip', '/home/ann/b.zip', false],
])('%s is shown as %s', (address, shown, shortened) => {
  expect(shownAddress(address)).toBe(shown);
  expect(shownAddress(shown)).toBe(shown);
  expect(isShortened(shown)).toBe(shortened);
});

import { expect, test } from 'vitest';
import { parseHeaderLines } from './parseHeaderLines.ts';
import { fileNameFromUrl } from './sourceUrl.ts';
import { urlSourceSchema } from './urlUploadFormSchema.ts';

test.each([
  ['', ''],
  ['no address', ''],
  ['https://example.com', ''],
  [' https://example.com/files/a%20b.zip?token=x ', 'a b.zip'],
  ['https://example.com/files//', 'files'],
  ['https://example.com/100%.txt', '100%.txt'],
  ['https://example.com/o/images%2Fcat.jpg?alt=media', 'cat.jpg'],
])('"%s" suggests the name "%s"', (url, name) => expect(fileNameFromUrl(url)).toBe(name));

test.each([
  [{ url: ' ' }, 'URL is required.'],
  [{ url: 'example.com/a.zip' }, 'Enter a valid http or https URL.'],
  [{ url: 'ftp://example.com/a.zip' }, 'Enter a valid http or https URL.'],
  [
    { url: 'https://example.com/a.zip?…' },
    'This link is shortened: "…" stands for a part of it. Paste it whole.',
  ],
  [{ fileName: ' ' }, 'Filename is required.'],
  [{ fileName: 'a/b' }, "Filename cannot contain '/' characters."],
  [{ fileName: '..' }, 'A file cannot be named "." or "..".'],
  [{ fileName: '...' }, undefined],
])('%o: %s', (typed, message) => {
  const { error } = urlSourceSchema.safeParse({ url: 'HTTP://example.com', fileName: 'a', ...typed });
  expect(error?.issues.map((issue) => issue.message)).toEqual(message && [message]);
});

test('header lines become a map', () => {
  expect(parseHeaderLines('')).toEqual({});
  const text =
    '# for the archive\r\n\r\n Authorization : Bearer a:b \r\nX-Empty:\nX-Two: 1\nX-Two: 2\n__proto__: x';
  expect(Object.entries(parseHeaderLines(text))).toEqual([
    ['Authorization', 'Bearer a:b'],
    ['X-Empty', ''],
    ['X-Two', '2'],
    ['__proto__', 'x'],
  ]);
});

test.each([
  [' Bearer x ', 'Invalid header line "Bearer x". Expected "Header-Name: value".'],
  [': x', 'Header name is empty in ": x".'],
  ['Two words: x', 'The header "Two words" has characters that cannot be sent.'],
  ['X-Token: “secret”', 'The header "X-Token" has characters that cannot be sent.'],
])('the header line "%s" is refused', (line, message) =>
  expect(() => parseHeaderLines(`X-First: 1\n${line}`)).toThrow(new Error(message)),
);

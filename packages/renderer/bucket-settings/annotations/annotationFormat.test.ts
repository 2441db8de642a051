/*
 * Checks that indenting JSON changes only its blanks, and that everything else comes back
 * untouched.
 */
import { expect, test } from 'vitest';
import { formatAnnotationContent, validateAnnotationJson } from './annotationFormat.ts';

/**
 * The second key holds a quote, a bracket and a backslash, which must not count as structure.
 * Written without the brackets, `__proto__` would set the prototype instead of adding a key.
 */
const value = { a: [1, { b: null }, [], {}], 'c "]\\': '{,:}\n', ['__proto__']: 1, é: [[-1.5e9]] };

test('shows JSON indented, and other texts as they are', () => {
  const indented = JSON.stringify(value, null, 2);
  for (const json of [JSON.stringify(value), indented, ` ${JSON.stringify(value, null, '\t')}\r\n`])
    expect(formatAnnotationContent(json)).toEqual({ format: 'json', text: indented });
  for (const text of ['42', '{', '[1, 2}', '{a: 1}', ' a\r\n', ''])
    expect(formatAnnotationContent(text)).toEqual({ format: 'text', text });
});

test('keeps what JavaScript would write otherwise', () => {
  // `JSON.parse` would round the long number, put "1" before "2" and drop the first "1".
  const { text } = formatAnnotationContent('{"2":12345678901234567890,"1":1.0,"1":"\\u00e9"}');
  expect(text).toBe('{\n  "2": 12345678901234567890,\n  "1": 1.0,\n  "1": "\\u00e9"\n}');
});

test('a content that would grow without end when it is indented stays as it is', () => {
  // Indented, the opening brackets alone would need some 400 million blanks.
  const json = `${'['.repeat(20_000)}${']'.repeat(20_000)}`;
  expect(formatAnnotationContent(json)).toEqual({ format: 'json', text: json });
});

test('says what is wrong with JSON only', () => {
  expect(validateAnnotationJson('{', 'json')).toMatch(/^Invalid JSON: ./);
  expect(validateAnnotationJson('{', 'text')).toBeUndefined();
  expect(validateAnnotationJson('42', 'json')).toBeUndefined();
});

/*
 * Checks the fallbacks of translate and how a browser's language tag becomes a supported locale.
 */
import { expect, test } from 'vitest';
import { localeOf, supportedLocales } from './locales.ts';
import { translate } from './translate.ts';

test('a text comes in the language asked for, else in English, else as its key', () => {
  expect(supportedLocales.map(({ id }) => translate(id, 'locale.title'))).toEqual([
    'Language and region',
    'भाषा और क्षेत्र',
    'Idioma y región',
    '言語と地域',
  ]);
  expect(translate('ja', 'action.protocols')).toBe('SFTP / WebDAV / FTPS');
  // Only own keys count, so an inherited name is returned as text.
  expect(translate('es', 'toString')).toBe('toString');
  // The value goes in literally, and a placeholder without a parameter stays.
  expect(translate('en', '{who} and {what}', { who: 'a $& b' })).toBe('a $& b and {what}');
});

test.each([
  ['es-MX', 'es'],
  ['ja', 'ja'],
  ['HI-IN', 'hi'],
  ['de-DE', 'en'],
  ['', 'en'],
])('a browser that speaks %j starts in %s', (tag, locale) => {
  expect(localeOf(tag)).toBe(locale);
});

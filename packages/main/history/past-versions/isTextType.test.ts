/*
 * Checks which content types may be text, including unknown ones, capitals and parameters.
 */
import { expect, it } from 'vitest';
import { isTextType } from './isTextType.ts';

// "application/jsonnet" fails because "json" must end there; only what precedes the semicolon
// counts.
it.each([
  ['', true],
  ['Binary/Octet-Stream', true],
  ['application/json; charset=utf-8', true],
  ['application/vnd.api+json', true],
  ['image/svg+xml', true],
  ['text/csv', true],
  ['application/pdf', false],
  ['application/jsonnet', false],
  ['image/png; text/plain', false],
])('"%s": %s', (type, isText) => {
  expect(isTextType(type)).toBe(isText);
});

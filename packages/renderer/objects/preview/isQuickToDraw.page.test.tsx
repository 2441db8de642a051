/*
 * Checks the limit on copied shapes with small drawings whose groups multiply by ten at each
 * level, and that references in a circle come to an end.
 */
import { expect, test } from 'vitest';
import { isQuickToDraw } from './isQuickToDraw.ts';

const drawing = (content: string) => `<svg xmlns="http://www.w3.org/2000/svg">${content}</svg>`;
/** Groups of which each holds the one before ten times. */
const groups = (depth: number, use: (id: string) => string) =>
  Array.from(
    { length: depth },
    (_, level) => `<g id="g${level + 1}">${use(`g${level}`).repeat(10)}</g>`,
  ).join('');
const use = (id: string) => `<use href="#${id}"/>`;

// A use counts itself and its target, so g1 comes to 1 + 10 × 2 = 21, g2 to 221 and g3 to 2,221,
// which is within the limit. Nine levels pass two billion.
test.each([
  ['an icon', '<path id="g0" d="M0 0h9"/>', true],
  ['a pattern that is used often', `<path id="g0" d="M0 0h9"/>${groups(3, use)}`, true],
  ['a few lines that stand for billions', `<path id="g0" d="M0 0h9"/>${groups(9, use)}`, false],
  ['the same by masks', `<path id="g0" d="M0 0h9"/>${groups(9, (id) => `<g mask="url('#${id}')"/>`)}`, false],
  ['a group that holds itself', `<g id="g0">${use('g1')}</g><g id="g1">${use('g0')}${use('g0')}</g>`, true],
  ['what is no drawing', '<', true],
])('tells whether %s is quick to draw', (_, content, expected) =>
  expect(isQuickToDraw(drawing(content))).toBe(expected),
);

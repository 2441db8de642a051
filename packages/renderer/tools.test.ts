/*
 * Checks the collected tools as one list, where clashes between separately written tool files come
 * to light.
 */
import { expect, test } from 'vitest';
import { tools } from './tools.ts';

test('every tool has its own id and place, and does something', () => {
  const twice = (names: readonly unknown[]) => names.filter((name, index) => names.indexOf(name) !== index);
  const ids = tools.map(({ id }) => id);
  expect(ids).toContain('object-rename');
  expect(twice(ids)).toEqual([]);
  // Tools without a menu have no place, so they may share the same `on`.
  expect(twice(tools.flatMap(({ on, menu }) => (menu ? [`${on} ${menu}`] : [])))).toEqual([]);
  expect(tools.filter(({ dialog, useAction }) => !dialog && !useAction)).toEqual([]);
});

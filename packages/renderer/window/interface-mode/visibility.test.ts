/*
 * Checks the short label for what the window shows, and which workspaces remain visible for a
 * given choice.
 */
import { expect, test } from 'vitest';
import { areaLabel, type InterfaceMode, interfaceModeLabel, isWorkspaceVisible } from './visibility.ts';

const essentials: InterfaceMode = { mode: 'essentials', useCases: [], alwaysShow: [] };

// The label follows the order of useCaseOptions, so files comes before data although it was only
// revealed.
test.each([
  [{ ...essentials, mode: 'everything' }, 'Everything'],
  [{ ...essentials, useCases: ['data'], alwaysShow: ['files'] }, 'Files & sharing, Data & analytics'],
  [essentials, 'File browser only'],
] as [InterfaceMode, string][])('%j is called %j', (state, label) => {
  expect(interfaceModeLabel(state)).toBe(label);
});

test('a workspace shows while one of its areas does', () => {
  const data: InterfaceMode = { ...essentials, useCases: ['data'] };
  const shown = (['home', 'browse', 'operate', 'build', 'cloudfront'] as const).filter((workspace) =>
    isWorkspaceVisible(data, workspace),
  );
  expect(shown).toEqual(['home', 'browse', 'build']);
  // Naming a section narrows the question: build shows for data, its publish section does not.
  expect(isWorkspaceVisible(data, 'build', 'publish')).toBe(false);
  expect([areaLabel('core'), areaLabel('ai')]).toEqual(['Essentials', 'AI & vectors']);
});

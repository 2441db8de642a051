/*
 * Checks the capability catalogue together with the functions that filter it. Totals come first,
 * then what each interface mode shows, then the search. The expected ids stand in catalogue order
 * because filtering keeps it.
 */
import { expect, test } from 'vitest';
import type { InterfaceMode } from '../../window/index.ts';
import { capabilitiesOfWorkspace, isCapabilityVisible, matchesQuery } from './capabilities.ts';
import { capabilityCatalog } from './capabilityCatalog.ts';

const filesOnly: InterfaceMode = { mode: 'essentials', useCases: ['files'], alwaysShow: [] };

const visibleIn = (state: InterfaceMode) =>
  capabilityCatalog.filter((capability) => isCapabilityVisible(state, capability)).map(({ id }) => id);

test('the directory has 22 capabilities, of which nine serve someone who only shares files', () => {
  // Counting distinct ids instead of entries makes a duplicated id fail here.
  expect(new Set(capabilityCatalog.map(({ id }) => id)).size).toBe(22);
  expect((['browse', 'operate', 'build'] as const).map((id) => capabilitiesOfWorkspace(id).length)).toEqual([
    6, 9, 7,
  ]);
  expect(visibleIn(filesOnly)).toEqual([
    'object-browser',
    'multi-search',
    'upload',
    'url-upload',
    'preview',
    'sharing',
    'glacier-restore',
    'folder-sync',
    'deep-links',
  ]);
  expect(visibleIn({ ...filesOnly, mode: 'everything' })).toHaveLength(22);
  // The nine entries for files lead the catalogue, so cutting them off leaves just what the
  // websites area adds.
  expect(visibleIn({ ...filesOnly, alwaysShow: ['websites'] }).slice(9)).toEqual(['cloudfront', 'publish']);
});

// Double spaces separate words like one space, and a single unmatched word empties the result.
test.each([
  ['cdn', ['cloudfront']],
  ['Glacier  DEEP', ['glacier-restore']],
  ['glacier spaceship', []],
])('a search for %j finds %j', (query, ids) => {
  const found = capabilityCatalog.filter((capability) => matchesQuery(capability, query));
  expect(found.map(({ id }) => id)).toEqual(ids);
});

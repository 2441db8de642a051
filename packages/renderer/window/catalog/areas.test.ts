/*
 * Checks, target by target, which use cases a catalog entry serves and which area is named as the
 * reason when it is hidden.
 */
import { expect, test } from 'vitest';
import { catalogEntryAreas } from './areas.ts';
import type { Area, CatalogTarget } from './catalogEntry.ts';
import { hiddenAreaOfEntry } from './visibility.ts';

/**
 * Chooses `files` alone and pins nothing, so a row that serves neither `core` nor `files` is
 * expected to be hidden.
 */
const filesOnly = { mode: 'essentials', useCases: ['files'], alwaysShow: [] } as const;

test.each<[CatalogTarget, Area[], hides: string | undefined]>([
  [{ kind: 'workspace', mode: 'home' }, ['core'], undefined],
  [{ kind: 'workspace', mode: 'build' }, ['data', 'websites', 'ai', 'automation'], 'everything'],
  [{ kind: 'workspace', mode: 'build', section: 'retrieval' }, ['ai'], 'ai'],
  [{ kind: 'workspace', mode: 'operate', section: 'speed' }, ['security'], 'security'],
  [{ kind: 'bucket', tool: 'drop-zones' }, ['files'], undefined],
  [{ kind: 'bucket', tool: 'object-s3-select' }, ['data'], 'data'],
  [{ kind: 'bucket', tool: 'upload-files' }, ['core'], undefined],
  [{ kind: 'sidebar', action: 'execute-code' }, ['automation'], 'automation'],
  [{ kind: 'inspector', action: 'permissions-tab', tab: 'acl' }, ['security'], 'security'],
  [{ kind: 'inspector', action: 'copy-uri' }, ['core'], undefined],
  [{ kind: 'cloudfront', action: 'refresh' }, ['websites'], 'websites'],
  [{ kind: 'legal', docId: 'terms' }, ['core'], undefined],
])('%j serves %j', (target, areas, hides) => {
  expect(catalogEntryAreas({ target })).toEqual(areas);
  // A hidden entry with one area gives that area, as `ai` does for the retrieval section; Build
  // without a section serves four and gives `everything`. Undefined means that the entry stays
  // visible.
  expect(hiddenAreaOfEntry(filesOnly, { target })).toBe(hides);
});

/*
 * Gathers the five pages on searching into one read-only list, in a different order from the
 * alphabetical imports.
 */
import type { DocsPageText } from '../../docsPage.ts';
import { commandPalette } from './commandPalette.ts';
import { crossBucketSearch } from './crossBucketSearch.ts';
import { globalSearch } from './globalSearch.ts';
import { inBucketSearch } from './inBucketSearch.ts';
import { objectFilter } from './objectFilter.ts';

/**
 * The three object searches come first, from one bucket to several accounts.
 */
export const searchAndDiscovery: readonly DocsPageText[] = [
  inBucketSearch,
  globalSearch,
  crossBucketSearch,
  commandPalette,
  objectFilter,
];

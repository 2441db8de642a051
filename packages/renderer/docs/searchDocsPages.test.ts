/*
 * Tries the search on two small pages, so that the results do not depend on the real texts.
 */
import { expect, test } from 'vitest';
import type { DocsPageRecord } from './docsPage.ts';
import { searchDocsPages } from './searchDocsPages.ts';

/**
 * “hidden” stands only among the related pages, which proves that search leaves them out. Title
 * and id are the same, and the tip is shared by both.
 */
const page = (id: string, part: string, content: string): DocsPageRecord => ({
  id,
  title: id,
  part,
  partIndex: 0,
  sections: [{ heading: 'What It Does', content, tips: ['Costs nothing.'] }],
  relatedPages: ['hidden'],
});
const pages = [
  page('share', 'Objects', 'A link for others.'),
  page('undelete', 'Objects', 'Access Keys help.'),
];

test.each<[query: string, found: string[]]>([
  ['  ACCESS keys ', ['undelete']],
  ['keys access', []],
  ['objects', ['share', 'undelete']],
  ['nothing.', ['share', 'undelete']],
  ['hidden', []],
  ['  ', []],
])('a search for "%s" finds %j', (query, found) => {
  expect(searchDocsPages(pages, query).map(({ id }) => id)).toEqual(found);
});

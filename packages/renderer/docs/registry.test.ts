/*
 * Checks the real registry against the rest of the window, not against samples. Ids and section
 * names must be unique, links from the feature catalogue must find their section, everyday queries
 * must find the right page first, and quoted names must stand in the sources. Most checks compare
 * a list of offenders with an empty one, so a failure names them.
 */
import { globSync, readFileSync } from 'node:fs';
import { expect, test } from 'vitest';
import { featureCatalog } from '../window/index.ts';
import { docsPages, findDocsPage } from './registry.ts';
import { searchDocsPages } from './searchDocsPages.ts';
import { slugify } from './slugify.ts';

/**
 * Keeps the second and later copies, as indexOf finds the first: a, b, a gives a.
 */
const twice = (all: readonly string[]) => all.filter((each, index) => all.indexOf(each) !== index);

test('each page has a name of its own, and each of its sections, too', () => {
  expect(twice(docsPages.map(({ id }) => id))).toEqual([]);
  // The id in front lets two pages use the same heading.
  const sections = docsPages.flatMap(({ id, sections }) =>
    sections.map((each) => `${id}: ${slugify(each.heading)}`),
  );
  expect(twice(sections)).toEqual([]);
});

test('every link of a feature to a section arrives there', () => {
  const links = [
    ...featureCatalog.map(({ docs }) => docs),
    ...featureCatalog.flatMap(({ target }) =>
      target.kind === 'docs' && target.pageId ? [{ pageId: target.pageId, section: target.section }] : [],
    ),
    { pageId: 'multi-account', section: 'Switching Profiles' },
  ];
  const misses = ({ pageId, section }: { pageId: string; section?: string | undefined }) => {
    const page = findDocsPage(pageId);
    // Both sides are slugified, so a link may give the heading or its slug.
    return page && section && !page.sections.some(({ heading }) => slugify(heading) === slugify(section));
  };
  expect(links.filter(misses)).toEqual([]);
});

// Search does not rank: the first page in the registry's order wins. A new page further up that
// contains “bill” would break the first row.
test.each([
  ['bill', 'bucket-cost'],
  ['403', 'auth-doctor'],
  ['sync stopped', 'folder-sync-overview'],
  ['mount', 'optional-virtual-drive'],
  ['lost file', 'bucket-versioning'],
  ['undo', 'deleting-objects'],
  ['too slow', 'powerhouse-speed'],
  ['share a file', 'presigned-urls'],
  ['upload', 'uploading'],
  ['download', 'downloading'],
  ['rename', 'renaming-objects'],
  ['log in', 'sso-auth'],
  ['email', 'support'],
])('who types “%s” finds the page %s first', (query, id) => {
  expect(searchDocsPages(docsPages, query)[0]?.id).toBe(id);
});

/** All that the window can say, without the pages themselves and the tests. */
const sources = globSync('packages/{renderer,bridge}/**/*.{ts,tsx}', {
  exclude: ['**/docs/pages/**', '**/*.test.*', '**/testing/**'],
})
  .map((file) => readFileSync(file, 'utf8'))
  .join('\n')
  .replaceAll('&amp;', '&')
  .replace(/\s+/g, ' ');

test('every panel to which the catalogue leads is there', () => {
  const panels = featureCatalog.flatMap(({ target }) => (target.kind === 'workspace' && target.panel) || []);
  // With no panels at all, the next line would pass without checking anything.
  expect(panels).not.toEqual([]);
  expect(panels.filter((panel) => !sources.includes(`panel="${panel}"`))).toEqual([]);
});

test('the pages name what stands in the window, as it stands there', () => {
  // Takes what stands between curly quotes in each content, step and tip, and keeps the page's id
  // for the message.
  const quoted = docsPages.flatMap(({ id, sections }) =>
    sections.flatMap(({ content, steps = [], tips = [] }) =>
      [content, ...steps, ...tips].flatMap((text) =>
        [...text.matchAll(/“([^”]+)”/g)].map(([, name]) => ({ id, name: name! })),
      ),
    ),
  );
  expect(quoted.filter(({ name }) => !sources.includes(name))).toEqual([]);
});

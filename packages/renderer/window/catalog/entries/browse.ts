/*
 * Collects the catalog entries for looking around buckets and objects: the inspector pane, the
 * sidebar, searching, the object list and links. Each group hands its common scope or path to
 * entriesAt, which copies them into the entries and lets an entry's own value win. The target's
 * kind changes with the place a feature lives in, so one group can mix kinds, as the sidebar group
 * does with 'shell' and 'sidebar'. The five results are joined into one exported array when the
 * module loads.
 */
import { entriesAt } from './entriesAt.ts';

/**
 * The last three entries carry an identical target, action 'show', which cannot tell the panels
 * apart. Their afterHint names the step left to the user, such as opening Annotations with an
 * object selected, so a new entry with this target needs a hint of its own. In the shortcut the
 * backslash is escaped: the stored text is ⌘ followed by a single backslash.
 */
const inspector = entriesAt({ scope: 'global', path: ['Browse', 'Inspector'] }, [
  {
    id: 'inspector-toggle',
    title: 'Open Inspector pane',
    target: { kind: 'inspector', action: 'toggle' },
    docs: { pageId: 'split-pane-inspector' },
    keywords: 'close show hide side panel details properties split',
    shortcut: '⌘\\',
  },
  {
    id: 'inspector-object-panel',
    title: 'Object details',
    target: { kind: 'inspector', action: 'show' },
    docs: { pageId: 'split-pane-inspector', section: 'Object Panel' },
    keywords: 'inspector metadata etag size checksum encryption info properties',
    afterHint: 'Click an object to see its details.',
  },
  {
    id: 'inspector-cloudfront-urls',
    title: 'CloudFront URLs of an object',
    target: { kind: 'inspector', action: 'show' },
    docs: { pageId: 'split-pane-inspector', section: 'CloudFront URLs' },
    keywords: 'cdn link address distribution copy',
    afterHint: 'With an object selected, open CloudFront URLs in the Inspector.',
  },
  {
    id: 'inspector-annotations',
    title: 'Object annotations',
    target: { kind: 'inspector', action: 'show' },
    docs: { pageId: 's3-annotations', section: 'Viewing Annotations' },
    keywords: 'notes comments context json',
    afterHint: 'With an object selected, open Annotations in the Inspector.',
  },
]);

/**
 * The toggle for the sidebar replaces the shared path with ['Top bar'] and uses kind 'shell', yet
 * still inherits the global scope. The other two keep ['Sidebar'] and use kind 'sidebar'.
 */
const buckets = entriesAt({ scope: 'global', path: ['Sidebar'] }, [
  {
    id: 'browse-toggle-sidebar',
    title: 'Show or hide the sidebar',
    path: ['Top bar'],
    target: { kind: 'shell', action: 'toggle-sidebar' },
    docs: { pageId: 'viewing-buckets', section: 'Bucket List' },
    keywords: 'toggle collapse expand bucket list navigation panel',
  },
  {
    id: 'browse-refresh-buckets',
    title: 'Refresh bucket list',
    target: { kind: 'sidebar', action: 'refresh-buckets' },
    docs: { pageId: 'viewing-buckets', section: 'Refreshing' },
    keywords: 'reload update sync',
  },
  {
    id: 'browse-all-accounts',
    title: 'Buckets of all accounts',
    target: { kind: 'sidebar', action: 'toggle-all-accounts' },
    docs: { pageId: 'all-accounts-view' },
    keywords: 'toggle show every profile unified multi-account',
  },
]);

/**
 * Scope is left out of the shared fields because this group mixes both values; leaving it out of
 * an entry is then a type error. Searching across buckets is global and sits in the top bar,
 * whereas the two bucket-scoped entries inherit ['Browse'].
 */
const search = entriesAt({ path: ['Browse'] }, [
  {
    id: 'browse-search-across-buckets',
    title: 'Search across buckets',
    scope: 'global',
    path: ['Top bar'],
    target: { kind: 'topbar', action: 'search-across-buckets' },
    docs: { pageId: 'global-search' },
    keywords: 'find object key file name everywhere all',
  },
  {
    id: 'browse-search-in-bucket',
    title: 'Search in this bucket',
    scope: 'bucket',
    target: { kind: 'bucket', tool: 'search-in-bucket' },
    docs: { pageId: 'in-bucket-search', section: 'Search Sources' },
    keywords: 'find object key file name prefix',
  },
  {
    id: 'browse-filter-objects',
    title: 'Filter objects',
    scope: 'bucket',
    target: { kind: 'bucket', tool: 'filter-objects' },
    docs: { pageId: 'object-filter' },
    keywords: 'narrow query size date extension type expression',
  },
]);

/**
 * All seven entries keep the shared scope and path, and the tool name alone separates their
 * targets. The view modes and the list modes are pairs with one entry per mode, not a single
 * toggle, and each pair shares one docs section. Loading all objects is the only entry here with a
 * risk; on the others the key is simply absent after the merge.
 */
const list = entriesAt({ scope: 'bucket', path: ['Browse'] }, [
  {
    id: 'browse-refresh-objects',
    title: 'Refresh object list',
    target: { kind: 'bucket', tool: 'refresh-objects' },
    docs: { pageId: 'browsing-objects', section: 'Navigation' },
    keywords: 'reload files folder update',
  },
  {
    id: 'browse-navigate-up',
    title: 'Go to the parent folder',
    target: { kind: 'bucket', tool: 'navigate-up' },
    docs: { pageId: 'browsing-objects', section: 'Navigation' },
    keywords: 'up back enclosing prefix',
  },
  {
    id: 'browse-view-list',
    title: 'List view',
    target: { kind: 'bucket', tool: 'view-mode-list' },
    docs: { pageId: 'browse-performance', section: 'Gallery View' },
    keywords: 'table rows details columns',
  },
  {
    id: 'browse-view-gallery',
    title: 'Gallery view',
    target: { kind: 'bucket', tool: 'view-mode-gallery' },
    docs: { pageId: 'browse-performance', section: 'Gallery View' },
    keywords: 'thumbnails images photos pictures grid cards icons',
  },
  {
    id: 'browse-list-continuous',
    title: 'Continuous scrolling',
    target: { kind: 'bucket', tool: 'list-mode-continuous' },
    docs: { pageId: 'browse-performance', section: 'Continuous Scrolling' },
    keywords: 'infinite endless list mode',
  },
  {
    id: 'browse-list-paged',
    title: 'Paged list',
    target: { kind: 'bucket', tool: 'list-mode-paged' },
    docs: { pageId: 'browse-performance', section: 'Continuous Scrolling' },
    keywords: 'pages pagination next previous list mode',
  },
  {
    id: 'browse-load-all',
    title: 'Load all objects',
    target: { kind: 'bucket', tool: 'load-all-objects' },
    docs: { pageId: 'browse-performance', section: 'Sorting, Selection and Load All' },
    keywords: 'everything complete whole folder sort',
    risk: 'billable',
  },
]);

/**
 * The website URL entry sits under 'Transfer' and not 'Bucket', so it repeats the leading 'Browse'
 * and 'More' in a full path of its own.
 */
const links = entriesAt({ scope: 'bucket', path: ['Browse', 'More', 'Bucket'] }, [
  {
    id: 'browse-deep-link',
    title: 'Deep links',
    target: { kind: 'bucket', tool: 'deep-links' },
    docs: { pageId: 'deep-links' },
    keywords: 'copy share link url to this folder bookmark',
  },
  {
    id: 'browse-copy-website-url',
    title: 'Copy website URL',
    path: ['Browse', 'More', 'Transfer'],
    target: { kind: 'bucket', tool: 'copy-website-url' },
    docs: { pageId: 'static-website', section: 'Website URL' },
    keywords: 'static hosting endpoint address link',
  },
]);

/**
 * The order of the spreads is the order of the exported list: 4 + 3 + 3 + 7 + 2 = 19 entries. A
 * group declared above but not spread here would be missing from the export.
 */
export const browseEntries = [...inspector, ...buckets, ...search, ...list, ...links];

/*
 * Checks the joined catalogue as a whole, which no single list of entries can do for itself. The
 * tables below are written by hand and not derived from the entries, so a tool or tab that is
 * added, renamed or dropped on one side only makes a test fail.
 */
import { expect, test } from 'vitest';
import type { CatalogTarget } from './catalogEntry.ts';
import { featureCatalog } from './featureCatalog.ts';

/** The tools of the object browser. */
const bucketTools = `
  security-scanner inventory athena batch glacier-restore bucket-settings advanced-features developer-tool
  time-travel drop-zones aws-audit encrypted-vault private-search virtual-drive native-drive deep-links
  upload-files upload-folders upload-from-url create-folder cross-profile-transfer migrate-bucket
  cross-profile-sync lambda-triggers iac-export code-generation copy-website-url search-in-bucket
  filter-objects refresh-objects list-mode-continuous list-mode-paged load-all-objects navigate-up
  prefix-move object-preview object-local-proxy object-download object-edit-in-place object-tags
  object-metadata object-versions object-compare-versions view-mode-list view-mode-gallery object-rename
  object-s3-select object-code object-transfer object-restore object-delete selection-all selection-clear
  selection-download selection-tag selection-governance selection-transfer selection-restore
  selection-delete
`
  .trim()
  .split(/\s+/);

/** What each tool, sidebar action or Inspector action can open at. */
const tabs: Record<string, string[]> = {
  'bucket-settings': [
    'versioning',
    'lifecycle',
    'notifications',
    'replication',
    'inventory',
    'index',
    'metrics',
    'costs',
  ],
  'advanced-features': [
    'acceleration',
    'requesterpays',
    'multipart',
    'tagging',
    'logging',
    'objectlock',
    'tiering',
    'accesspoints',
    'batch',
    'accounts',
  ],
  'developer-tool': ['diff:object-diff', 'diff:bucket-diff', 'lambda', 'dragdrop', 'uri'],
  'iac-export': ['cdk-ts', 'cdk-py', 'cloudformation', 'sam', 'terraform'],
  athena: ['query', 'catalog', 'setup'],
  'drop-zones': ['list', 'create'],
  'aws-audit': ['trail', 'analyzer', 'organization'],
  'code-generation': ['code', 'setup'],
  'object-code': ['code', 'setup'],
  'cross-profile-sync': ['relationships', 'create', 'history'],
  'cross-profile-transfer': ['create', 'jobs'],
  'access-control': ['acl', 'bucket-policy', 'iam-policy', 'public-access-block', 'cors'],
  'storage-class': ['analyzer', 'transition'],
  'permissions-tab': ['acl', 'policy', 'pab', 'cors'],
};

// findFeature returns the first entry with an id, so a second one with the same id could not be
// reached by it.
test('every feature has its own id', () => {
  const ids = featureCatalog.map(({ id }) => id);
  // Keeps each id that is not at its first position, so a failure names the culprits: ['a', 'b',
  // 'a'] leaves ['a'].
  expect(ids.filter((id, index) => ids.indexOf(id) !== index)).toEqual([]);
});

test('every feature opens at a tab that is there, and every tool of a bucket can be found', () => {
  // Gives the key to look up in the tabs table: the tool for a bucket, otherwise the action. A
  // target with neither gives '', which has no row there, so a tab on such a target is reported.
  const idOf = (target: CatalogTarget) =>
    target.kind === 'bucket' ? target.tool : ('action' in target && target.action) || '';
  const tabbed = featureCatalog.flatMap(({ id, target }) =>
    'tab' in target && target.tab ? [{ id, of: idOf(target), tab: target.tab }] : [],
  );
  // An unknown tool counts as a failure too, since the optional call gives undefined. Tabs in the
  // table that no entry opens are not reported.
  expect(tabbed.filter(({ of, tab }) => !tabs[of]?.includes(tab))).toEqual([]);

  // Tools with several tabs turn up several times, as 'aws-audit' does, hence the Set below. Both
  // sides are sorted because toEqual compares arrays in order.
  const tools = featureCatalog.flatMap(({ target }) => (target.kind === 'bucket' ? [target.tool] : []));
  // "batch" is another name for a tab of the advanced features.
  expect([...new Set([...tools, 'batch'])].sort()).toEqual(bucketTools.sort());
});

import { expect, test } from 'vitest';
import type { CatalogTarget } from './catalogEntry.ts';
import { featureCatalog } from './featureCatalog.ts';

/** The documentation's pages, with the sections that a feature may link to. */
const documentation: Record<string, string[]> = {
  ...Object.fromEntries(
    `
    creating-folder downloading edit-in-place transfers-panel upload-from-url upload-progress introduction
    installation auto-updates legal-documents auth-switcher account-tabs saved-accounts-panel auth-doctor
    tls-and-proxy creating-bucket deleting-bucket emptying-bucket bucket-cost bucket-properties
    all-accounts-view global-search cross-bucket-search object-filter bucket-acl bucket-policy
    iam-policy-generator public-access-block cors-config security-scanner aws-audit-evidence
    permission-diagnostics lifecycle-rules event-notifications replication-rules inventory-config
    metrics-analytics transfer-acceleration intelligent-tiering server-access-logging object-lock
    requester-pays bucket-tagging object-metadata object-tagging code-execution cli-integration s3-select
    s3-uri-builder developer-tools-launcher creating-distribution lambda-builder trigger-management
    cross-bucket-ops multipart-management access-points batch-operations automation-command-center
    team-access-hub s3-access-grants client-side-encrypted-vaults private-content-search
    optional-virtual-drive finder-explorer-drives desktop-folder-bridge security-control-center
    s3-time-machine cost-autopilot deep-links storage-lens external-protocols folder-sync-overview
    keyboard-shortcuts language-settings powerhouse-overview powerhouse-troubleshooting
    crash-proof-transfers cost-permission-preflight virtual-drive-setup
    `
      .trim()
      .split(/\s+/)
      .map((page) => [page, []]),
  ),
  'browsing-objects': ['Navigation'],
  'bulk-object-actions': ['Selecting Objects', 'Download as ZIP', 'Bulk Tagging', 'Metadata & Lock'],
  'deleting-objects': ['Single Object Deletion', 'Batch Deletion'],
  'presigned-urls': ['Generating a URL'],
  previewing: ['Local Object Proxy'],
  'renaming-objects': ['Rename or Move a Folder'],
  's3-annotations': ['Viewing Annotations', 'Querying in Athena'],
  'split-pane-inspector': ['Permissions Panel', 'Policy Editor Workspace', 'Object Panel', 'CloudFront URLs'],
  uploading: ['Upload Methods', 'Folder Uploads'],
  'account-and-billing': ['Logging Out'],
  'access-keys-auth': ['Creating a Profile'],
  'sso-auth': ['SSO Login Flow'],
  'cli-auth': ['Login Flow'],
  'multi-account': ['Switching Profiles'],
  'viewing-buckets': ['Bucket List', 'Refreshing'],
  'in-bucket-search': ['Search Sources'],
  'command-palette': ['Recents'],
  'bucket-versioning': ['Working with Versions', 'Comparing Versions'],
  'local-inventory-index': ['Annotation Table'],
  'storage-class': ['Storage Class Analyzer', 'Changing Storage Class'],
  'glacier-restore': ['Bulk Restore'],
  'code-generation': ['How to Use'],
  'iac-export': ['Supported Formats'],
  's3-diff': ['Using the Diff Tool'],
  'athena-workbench': ['Query Editor', 'Glue Catalog', 'Setup'],
  'viewing-distributions': ['Origin Access Controls', 'Distribution List'],
  'managing-distributions': [
    'Cache Invalidation',
    'Available Actions',
    'Configuration & History',
    'Specialist Controls',
    'S3 Site Doctor',
    'Flat-Rate Plan Advisor',
  ],
  'static-website': ['Website URL'],
  's3-compatible-connections': ['Provider Capability Matrix'],
  'safe-workflow-recipes': ['Included Recipes'],
  'secure-sharing-upload-requests': ['Branded Upload Requests'],
  'cross-profile-transfer': ['Start a Transfer', 'Transfer Center', 'Migrate a Bucket', 'Compare & Sync'],
  'storage-topology': ['Directory Buckets'],
  themes: ['Changing Theme', 'System Detection'],
  support: ['Diagnostics'],
  'essentials-mode': ['Choosing Your Use Cases', 'Showing Everything', 'Overview'],
  'powerhouse-lakehouse': [
    'Browse S3 Tables',
    'Make an S3 Prefix Queryable',
    'Iceberg Time Travel',
    'Query Cost, Partition Health & Catalog Hygiene',
  ],
  'powerhouse-publish': [
    'Deployment Architecture',
    'Preview and Deploy',
    'Incremental Invalidations',
    'Cache Behavior Visualizer',
    'Signed Delivery and Edge Functions',
  ],
  'powerhouse-ai-retrieval': [
    'Vector Buckets and Indexes',
    'Similarity Playground',
    'Vector Inspector and JSONL Transfer',
    'Prefix to Knowledge Base',
    'Ingestion Monitor and Cost Lens',
  ],
  'powerhouse-pipelines': ['Pipeline Graph', 'Test-Fire an S3 Event', 'Pipeline Templates'],
  'powerhouse-guardrails': [
    'Per-Profile Read-Only Mode',
    'Dry-Run Diffs and Undo',
    'Local Audit Log',
    'Scheduled Security Scans',
  ],
  'powerhouse-speed': ['Large-Bucket Performance', 'Corvane Deep Links', 'Transfer Engine'],
  'workspace-modes': ['Home', 'Browse', 'Operate', 'Build'],
  'browse-performance': [
    'Fast Folder and Page Navigation',
    'Continuous Scrolling',
    'Sorting, Selection and Load All',
    'Gallery View',
  ],
  'measured-benchmarks': ['Live AWS Benchmarks'],
  'ai-agent-access': [
    'Connect Claude Code, Claude Desktop or Cursor',
    'Approving Agent Writes',
    'Security Model',
  ],
  'money-leaks-report': ['Per-Bucket Drill-Down'],
};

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

test('every feature has its own id and links to a section that the documentation has', () => {
  const ids = featureCatalog.map(({ id }) => id);
  expect(ids.filter((id, index) => ids.indexOf(id) !== index)).toEqual([]);

  const links = featureCatalog.flatMap(({ id, docs, target }) => [
    { id, ...docs },
    ...(target.kind === 'docs' && target.pageId
      ? [{ id, pageId: target.pageId, section: target.section }]
      : []),
  ]);
  const isThere = ({ pageId, section }: { pageId: string; section?: string | undefined }) =>
    section === undefined ? pageId in documentation : documentation[pageId]?.includes(section);
  expect(links.filter((link) => !isThere(link))).toEqual([]);
});

test('every feature opens at a tab that is there, and every tool of a bucket can be found', () => {
  const idOf = (target: CatalogTarget) =>
    target.kind === 'bucket' ? target.tool : ('action' in target && target.action) || '';
  const tabbed = featureCatalog.flatMap(({ id, target }) =>
    'tab' in target && target.tab ? [{ id, of: idOf(target), tab: target.tab }] : [],
  );
  expect(tabbed.filter(({ of, tab }) => !tabs[of]?.includes(tab))).toEqual([]);

  const tools = featureCatalog.flatMap(({ target }) => (target.kind === 'bucket' ? [target.tool] : []));
  // "batch" is another name for a tab of the advanced features.
  expect([...new Set([...tools, 'batch'])].sort()).toEqual(bucketTools.sort());
});

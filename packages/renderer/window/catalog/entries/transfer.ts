/*
 * Lists the ways to bring data in, move it between buckets or profiles, receive it from others and
 * mount it as a drive. Work on an open bucket has scope 'bucket' and a target that names a tool;
 * what belongs to the window as a whole has scope 'global' and a shell action. The two go together
 * in every entry here, so a change to one calls for a change to the other. Shared scope, path,
 * docs or risk are given once per list, and entries that differ write their own.
 */
import { entriesAt } from './entriesAt.ts';

/**
 * The risk is given once for the three ways to upload, so a new entry in this list should be one
 * that 'billable' fits, or state its own risk.
 */
const uploads = entriesAt({ scope: 'bucket', path: ['Browse', 'Upload'], risk: 'billable' }, [
  {
    id: 'transfer-upload-files',
    title: 'Upload files',
    target: { kind: 'bucket', tool: 'upload-files' },
    docs: { pageId: 'uploading', section: 'Upload Methods' },
    keywords: 'add put send import from disk',
  },
  {
    id: 'transfer-upload-folders',
    title: 'Upload folders',
    target: { kind: 'bucket', tool: 'upload-folders' },
    docs: { pageId: 'uploading', section: 'Folder Uploads' },
    keywords: 'add put send import directory from disk',
  },
  {
    id: 'transfer-upload-from-url',
    title: 'Upload from URL',
    target: { kind: 'bucket', tool: 'upload-from-url' },
    docs: { pageId: 'upload-from-url' },
    keywords: 'web address link import fetch http',
  },
]);

/**
 * The shared values describe the work on a bucket, and the first two entries depart from them:
 * they are shell actions, so they write a global scope and their own path. The panel and the
 * Transfer Center show jobs and write 'safe' over the shared 'billable'. Start and jobs are tabs
 * of one tool: of these entries findFeature('cross-profile-transfer') gives the 'create' tab, as
 * it comes first, and adding 'jobs' gives the Transfer Center.
 */
const transfers = entriesAt({ scope: 'bucket', path: ['Browse', 'More', 'Transfer'], risk: 'billable' }, [
  {
    id: 'transfer-panel',
    title: 'Transfers',
    scope: 'global',
    path: ['Top bar', 'More'],
    target: { kind: 'shell', action: 'transfers-panel' },
    docs: { pageId: 'transfers-panel' },
    keywords: 'uploads downloads progress queue pause resume activity history',
    risk: 'safe',
  },
  {
    id: 'transfer-folder-sync',
    title: 'Folder Sync',
    scope: 'global',
    path: ['Sidebar'],
    target: { kind: 'shell', action: 'folder-sync' },
    docs: { pageId: 'folder-sync-overview' },
    keywords: 'synchronize backup mirror local directory watch automatic',
  },
  {
    id: 'transfer-prefix',
    title: 'Transfer this prefix to another bucket or profile',
    target: { kind: 'bucket', tool: 'cross-profile-transfer', tab: 'create' },
    docs: { pageId: 'cross-profile-transfer', section: 'Start a Transfer' },
    keywords: 'copy move send folder account',
  },
  {
    id: 'transfer-center',
    title: 'Transfer Center',
    target: { kind: 'bucket', tool: 'cross-profile-transfer', tab: 'jobs' },
    docs: { pageId: 'cross-profile-transfer', section: 'Transfer Center' },
    keywords: 'jobs progress cross-profile copy history',
    risk: 'safe',
  },
  {
    id: 'transfer-migrate-bucket',
    title: 'Migrate bucket to another profile',
    target: { kind: 'bucket', tool: 'migrate-bucket' },
    docs: { pageId: 'cross-profile-transfer', section: 'Migrate a Bucket' },
    keywords: 'move copy whole account region',
  },
]);

/**
 * No risk is shared here, as only the entry that creates a new sync states one. The tab names must
 * stand under 'cross-profile-sync' in the table of the catalogue test, or that test fails.
 */
const relationships = entriesAt(
  {
    scope: 'bucket',
    path: ['Browse', 'More', 'Transfer', 'Compare & sync'],
    docs: { pageId: 'cross-profile-transfer', section: 'Compare & Sync' },
  },
  [
    {
      id: 'transfer-compare-sync-relationships',
      title: 'Compare & sync relationships',
      target: { kind: 'bucket', tool: 'cross-profile-sync', tab: 'relationships' },
      keywords: 'cross-profile pairs schedule mirror',
    },
    {
      id: 'transfer-compare-sync-create',
      title: 'New compare & sync',
      target: { kind: 'bucket', tool: 'cross-profile-sync', tab: 'create' },
      keywords: 'create mirror two buckets accounts',
      risk: 'billable',
    },
    {
      id: 'transfer-compare-sync-history',
      title: 'Compare & sync run history',
      target: { kind: 'bucket', tool: 'cross-profile-sync', tab: 'history' },
      keywords: 'cross-profile log past runs results',
    },
  ],
);

/**
 * Both entries take docs and risk from the shared values, so they differ only in tab, title and
 * keywords. The list comes first and is the one a lookup of 'drop-zones' without a tab gives of
 * the two.
 */
const dropZones = entriesAt(
  {
    scope: 'bucket',
    path: ['Browse', 'More', 'Bucket', 'Drop Zones'],
    docs: { pageId: 'secure-sharing-upload-requests', section: 'Branded Upload Requests' },
    risk: 'reversible',
  },
  [
    {
      id: 'transfer-drop-zones-list',
      title: 'Drop Zones',
      target: { kind: 'bucket', tool: 'drop-zones', tab: 'list' },
      keywords: 'receive files upload page guests collect',
    },
    {
      id: 'transfer-drop-zones-create',
      title: 'New Drop Zone upload request',
      target: { kind: 'bucket', tool: 'drop-zones', tab: 'create' },
      keywords: 'receive files upload page guests collect ask',
    },
  ],
);

/**
 * Scope is left out of the shared values because the list mixes both kinds: mounting acts on one
 * bucket, while the setup guide and the managing of drives do not need one. Each entry must
 * therefore write its scope. Mind the names that differ by one letter: 'native-drive' is the tool
 * of a bucket, 'native-drives' the shell action.
 */
const drives = entriesAt({ path: ['Browse', 'More', 'Bucket'] }, [
  {
    id: 'transfer-virtual-drive',
    title: 'Mount as a virtual drive',
    scope: 'bucket',
    target: { kind: 'bucket', tool: 'virtual-drive' },
    docs: { pageId: 'optional-virtual-drive' },
    keywords: 'rclone fuse disk volume letter filesystem',
    risk: 'billable',
  },
  {
    id: 'transfer-virtual-drive-setup',
    title: 'Virtual drive setup guide',
    scope: 'global',
    path: ['Browse', 'More', 'Bucket', 'Virtual drive'],
    target: { kind: 'shell', action: 'virtual-drive-setup' },
    docs: { pageId: 'virtual-drive-setup' },
    keywords: 'install rclone fuse macfuse winfsp mount prerequisites',
  },
  {
    id: 'transfer-native-drive',
    title: 'Show bucket in Finder or Explorer',
    scope: 'bucket',
    target: { kind: 'bucket', tool: 'native-drive' },
    docs: { pageId: 'finder-explorer-drives' },
    keywords: 'mount file manager disk volume add',
    risk: 'billable',
  },
  {
    id: 'transfer-native-drives',
    title: 'Finder and Explorer drives',
    scope: 'global',
    target: { kind: 'shell', action: 'native-drives' },
    docs: { pageId: 'finder-explorer-drives' },
    keywords: 'mount file manager disk volume manage remove',
  },
]);

/**
 * The first two entries open the same action and differ in docs and keywords: one is about
 * connecting, the other about what a provider supports. findFeature('compatible-connection') gives
 * the first of them, so the second is reached by its id, 'transfer-compatible-capabilities'.
 */
const connections = entriesAt({ scope: 'global', path: ['Home', 'Quick actions'] }, [
  {
    id: 'transfer-compatible-connection',
    title: 'Connect to S3-compatible storage',
    target: { kind: 'shell', action: 'compatible-connection' },
    docs: { pageId: 's3-compatible-connections' },
    keywords: 'minio wasabi backblaze b2 cloudflare r2 digitalocean spaces ceph endpoint provider',
  },
  {
    id: 'transfer-compatible-capabilities',
    title: 'What S3-compatible storage supports',
    target: { kind: 'shell', action: 'compatible-connection' },
    docs: { pageId: 's3-compatible-connections', section: 'Provider Capability Matrix' },
    keywords: 'provider capability matrix features limits minio wasabi backblaze cloudflare r2',
  },
  {
    id: 'transfer-external-protocols',
    title: 'Connect to SFTP, FTPS or WebDAV',
    target: { kind: 'shell', action: 'external-protocol' },
    docs: { pageId: 'external-protocols' },
    keywords: 'mount ftp ssh server nextcloud remote',
  },
]);

/**
 * Several tools here have a tab called 'create'. When findFeature is asked for a bare tab name it
 * takes the first entry with that tab, which within this list is 'transfer-prefix', so the order
 * of the spreads matters.
 */
export const transferEntries = [
  ...uploads,
  ...transfers,
  ...relationships,
  ...dropZones,
  ...drives,
  ...connections,
];

/*
 * Builds a flat list describing the cost, Athena, inventory and archive features of the catalog.
 * Three entriesAt calls each take the fields a group shares plus its individual entries. The merge
 * is a shallow spread in which the entry's own keys win, so an entry that gives its own path
 * replaces the shared path entirely instead of extending it. Everything runs once at module load
 * and holds only data; the target objects describe where a feature lives but perform nothing here.
 */
import { entriesAt } from './entriesAt.ts';

/**
 * Only the path is shared, so the parameter type of entriesAt makes each entry state its own
 * scope. The two money leaks entries use the same action and differ in scope and in the extra
 * value 'bucket' on the target.
 */
const costs = entriesAt({ path: ['Operate'] }, [
  {
    id: 'analytics-cost-explorer',
    title: 'Cost Explorer',
    scope: 'global',
    target: { kind: 'shell', action: 'cost-explorer' },
    docs: { pageId: 'cost-autopilot' },
    keywords: 'bill spending money month trend',
    risk: 'billable',
  },
  {
    id: 'analytics-money-leaks',
    title: 'Money leaks report',
    scope: 'global',
    target: { kind: 'shell', action: 'money-leaks' },
    docs: { pageId: 'money-leaks-report' },
    keywords: 'save cost waste scan reduce bill cheaper',
    risk: 'billable',
  },
  {
    id: 'analytics-money-leaks-bucket',
    title: 'Money leaks of this bucket',
    scope: 'bucket',
    target: { kind: 'shell', action: 'money-leaks', value: 'bucket' },
    docs: { pageId: 'money-leaks-report', section: 'Per-Bucket Drill-Down' },
    keywords: 'save cost waste scan reduce bill cheaper',
    risk: 'billable',
  },
  {
    id: 'analytics-storage-lens',
    title: 'Storage Lens',
    scope: 'global',
    path: ['Top bar', 'More'],
    target: { kind: 'topbar', action: 'storage-lens' },
    docs: { pageId: 'storage-lens' },
    keywords: 'account usage dashboard metrics',
    risk: 'billable',
  },
]);

/**
 * The tab picks the part of the Athena tool. Two entries point at the same 'query' tab on purpose
 * of wording: they differ in title, docs section and keywords, so equal targets do not mean a
 * duplicate entry.
 */
const athena = entriesAt({ scope: 'bucket', path: ['Browse', 'More', 'Tools', 'Athena query'] }, [
  {
    id: 'analytics-athena-query',
    title: 'Athena query',
    target: { kind: 'bucket', tool: 'athena', tab: 'query' },
    docs: { pageId: 'athena-workbench', section: 'Query Editor' },
    keywords: 'workbench sql presto trino table select',
    risk: 'billable',
  },
  {
    id: 'analytics-athena-catalog',
    title: 'Glue catalog',
    target: { kind: 'bucket', tool: 'athena', tab: 'catalog' },
    docs: { pageId: 'athena-workbench', section: 'Glue Catalog' },
    keywords: 'athena databases tables schema',
  },
  {
    id: 'analytics-athena-setup',
    title: 'Athena setup',
    target: { kind: 'bucket', tool: 'athena', tab: 'setup' },
    docs: { pageId: 'athena-workbench', section: 'Setup' },
    keywords: 'workgroup result location configure',
  },
  {
    id: 'analytics-annotation-query',
    title: 'Query annotations in Athena',
    target: { kind: 'bucket', tool: 'athena', tab: 'query' },
    docs: { pageId: 's3-annotations', section: 'Querying in Athena' },
    keywords: 'sql notes metadata table',
    risk: 'billable',
  },
]);

/**
 * Inventory search keeps the shared path, while the other two spell out theirs from 'Browse'
 * onward because nothing is appended. The annotation table opens the same 'index' tab of
 * bucket-settings as the local index entry in bucketSettings.ts.
 */
const inventory = entriesAt({ scope: 'bucket', path: ['Browse', 'More', 'Tools'] }, [
  {
    id: 'analytics-inventory-search',
    title: 'Inventory index search',
    target: { kind: 'bucket', tool: 'inventory' },
    docs: { pageId: 'local-inventory-index' },
    keywords: 'find objects local largest oldest',
  },
  {
    id: 'bucket-settings-annotation-table',
    title: 'Annotation table',
    path: ['Browse', 'More', 'Bucket', 'Settings', 'Index'],
    target: { kind: 'bucket', tool: 'bucket-settings', tab: 'index' },
    docs: { pageId: 'local-inventory-index', section: 'Annotation Table' },
    keywords: 's3 metadata journal live inventory annotations',
    risk: 'billable',
  },
  {
    id: 'analytics-glacier-restore',
    title: 'Glacier Restore',
    path: ['Browse', 'More', 'Bucket'],
    target: { kind: 'bucket', tool: 'glacier-restore' },
    docs: { pageId: 'glacier-restore' },
    keywords: 'archived objects deep archive retrieve thaw',
    risk: 'billable',
  },
]);

/**
 * Concatenation keeps the order costs, athena, inventory, giving 4 + 4 + 3 = 11 entries. Repeated
 * ids would pass through unnoticed, since nothing here compares them.
 */
export const analyticsEntries = [...costs, ...athena, ...inventory];

/*
 * Describes what can be done to a bucket as a whole, along with creating and moving folders inside
 * it. The folder entries target bucket tools under 'Browse', while the others target sidebar
 * actions, and entriesAt fills in the scope and path each group shares. Risk is set entry by
 * entry, since it varies within a group. Both groups end up in one exported array.
 */
import { entriesAt } from './entriesAt.ts';

/**
 * Both entries act on the folder being browsed through kind 'bucket'; only the move is marked
 * billable, so risk stays out of the shared fields.
 */
const content = entriesAt({ scope: 'bucket', path: ['Browse'] }, [
  {
    id: 'bucket-create-folder',
    title: 'New folder',
    target: { kind: 'bucket', tool: 'create-folder' },
    docs: { pageId: 'creating-folder' },
    keywords: 'create make add directory prefix',
  },
  {
    id: 'bucket-move-folder',
    title: 'Rename or move this folder',
    target: { kind: 'bucket', tool: 'prefix-move' },
    docs: { pageId: 'renaming-objects', section: 'Rename or Move a Folder' },
    keywords: 'prefix relocate directory name',
    risk: 'billable',
  },
]);

/**
 * Creating a bucket overrides both scope and path, as it needs no existing bucket: it comes out as
 * 'global' at ['Sidebar'], while its eight siblings stay bucket-scoped under 'Bucket actions'. The
 * two storage-class entries share an action and differ by tab, and only 'transition' carries a
 * risk, so risk belongs to the entry and not to the action.
 */
const actions = entriesAt({ scope: 'bucket', path: ['Sidebar', 'Bucket actions'] }, [
  {
    id: 'bucket-create',
    title: 'Create new bucket',
    scope: 'global',
    path: ['Sidebar'],
    target: { kind: 'sidebar', action: 'create-bucket' },
    docs: { pageId: 'creating-bucket' },
    keywords: 'make add',
    risk: 'billable',
  },
  {
    id: 'bucket-properties',
    title: 'Bucket properties',
    target: { kind: 'sidebar', action: 'bucket-properties' },
    docs: { pageId: 'bucket-properties' },
    keywords: 'info details region size summary',
  },
  {
    id: 'bucket-cost-estimate',
    title: 'Cost estimate',
    target: { kind: 'sidebar', action: 'cost-estimate' },
    docs: { pageId: 'bucket-cost' },
    keywords: 'price monthly storage bill money',
  },
  {
    id: 'bucket-execute-code',
    title: 'Execute code',
    target: { kind: 'sidebar', action: 'execute-code' },
    docs: { pageId: 'code-execution' },
    keywords: 'run script sandbox snippet sdk',
    risk: 'production',
  },
  {
    id: 'bucket-storage-class-analyzer',
    title: 'Storage Class',
    target: { kind: 'sidebar', action: 'storage-class', tab: 'analyzer' },
    docs: { pageId: 'storage-class', section: 'Storage Class Analyzer' },
    keywords: 'analyzer standard infrequent access glacier tier savings',
  },
  {
    id: 'bucket-storage-class-transition',
    title: 'Bulk storage-class transition',
    target: { kind: 'sidebar', action: 'storage-class', tab: 'transition' },
    docs: { pageId: 'storage-class', section: 'Changing Storage Class' },
    keywords: 'change move glacier infrequent access archive all objects',
    risk: 'billable',
  },
  {
    id: 'bucket-multipart-uploads',
    title: 'Incomplete multipart uploads',
    target: { kind: 'sidebar', action: 'multipart-uploads' },
    docs: { pageId: 'multipart-management' },
    keywords: 'abort unfinished parts clean up waste',
    risk: 'destructive',
  },
  {
    id: 'bucket-empty',
    title: 'Empty bucket',
    target: { kind: 'sidebar', action: 'empty-bucket' },
    docs: { pageId: 'emptying-bucket' },
    keywords: 'delete remove erase clear all objects versions',
    risk: 'destructive',
  },
  {
    id: 'bucket-delete',
    title: 'Delete bucket',
    target: { kind: 'sidebar', action: 'delete-bucket' },
    docs: { pageId: 'deleting-bucket' },
    keywords: 'remove erase destroy',
    risk: 'destructive',
  },
]);

/**
 * Yields 2 + 9 = 11 entries, folder entries first.
 */
export const bucketEntries = [...content, ...actions];

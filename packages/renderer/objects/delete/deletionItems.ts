import { pluralizeCount } from '../../text/formatNumbers.ts';
import type { ObjectListItem } from '../../window/index.ts';

/** A file or folder that is to be deleted. */
export type DeletionItem = Pick<ObjectListItem, 'key' | 'displayName' | 'isFolder'>;

/** Counts what is to be deleted, as in "1 file and 3 folders". */
export function countDeletionItems(items: readonly DeletionItem[]): string {
  const folders = items.filter(({ isFolder }) => isFolder).length;
  return [countOf(items.length - folders, 'file'), countOf(folders, 'folder')].filter(Boolean).join(' and ');
}

function countOf(count: number, noun: string): string {
  return count > 0 ? pluralizeCount(count, noun) : '';
}

/*
 * Holds the labels, icons and badge variants that stand for the kinds, actions and groups of
 * transfers, along with the filter choices and the actions to confirm. The `Record` types and the
 * `satisfies` clause make the compiler reject a table that lacks an entry once a kind, action or
 * group is added. The list of filters is a plain array and gets no such check, so a new group has
 * to be added there by hand.
 */
import {
  ArchiveRestore,
  ArrowDownToLine,
  ArrowRightLeft,
  ArrowUpFromLine,
  FileArchive,
  FolderDown,
  FolderInput,
  GitCompareArrows,
  type LucideIcon,
  Pause,
  Play,
  RotateCw,
  Trash2,
  X,
} from 'lucide-react';
import type { TransferAction, TransferGroup, TransferKind } from './rows/transferRow.ts';

export const transferKindLabels: Record<TransferKind, string> = {
  upload: 'Upload',
  download: 'Download',
  'zip-download': 'ZIP download',
  'folder-download': 'Folder download',
  'cross-bucket': 'Cross-bucket transfer',
  rename: 'Folder move',
  restore: 'Glacier restore',
};

export const transferKindIcons: Record<TransferKind, LucideIcon> = {
  upload: ArrowUpFromLine,
  download: ArrowDownToLine,
  'zip-download': FileArchive,
  'folder-download': FolderDown,
  'cross-bucket': ArrowRightLeft,
  rename: FolderInput,
  restore: ArchiveRestore,
};

/**
 * Also used for the titles of failure messages: a refused pause reads "Pause failed". Two actions
 * share the word Retry, as 'edit-retry' resumes an edit session where 'retry' sends the transfer
 * again.
 */
export const transferActionLabels: Record<TransferAction, string> = {
  cancel: 'Cancel',
  pause: 'Pause',
  resume: 'Resume',
  retry: 'Retry',
  'retry-failures': 'Retry failed objects',
  discard: 'Discard',
  'edit-retry': 'Retry',
  'resolve-conflict': 'Resolve conflict',
};

export const transferActionIcons: Record<TransferAction, LucideIcon> = {
  cancel: X,
  pause: Pause,
  resume: Play,
  retry: RotateCw,
  'retry-failures': RotateCw,
  discard: Trash2,
  'edit-retry': RotateCw,
  'resolve-conflict': GitCompareArrows,
};

/** The look of the badge that says how a row stands. */
export const transferGroupVariant = {
  active: 'info',
  attention: 'warning',
  paused: 'outline',
  done: 'success',
} as const satisfies Record<TransferGroup, string>;

export type TransferFilter = 'all' | TransferGroup;

export const transferFilters: readonly { value: TransferFilter; label: string }[] = [
  { value: 'all', label: 'All' },
  { value: 'active', label: 'Active' },
  { value: 'attention', label: 'Needs attention' },
  { value: 'paused', label: 'Paused' },
  { value: 'done', label: 'Finished' },
];

/** What throws work away and so asks for a second click: an action of all rows, or of one kind's. */
export const CONFIRM_TRANSFER_ACTIONS: ReadonlySet<string> = new Set(['discard', 'cross-bucket:cancel']);

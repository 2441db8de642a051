import type { RecordedOwner } from '@corvane/bridge/connections/owner.ts';

/** The groups in the order in which the list shows them. */
export const transferGroups = ['active', 'attention', 'paused', 'done'] as const;
export type TransferGroup = (typeof transferGroups)[number];

export type TransferKind =
  | 'upload'
  | 'download'
  | 'restore'
  | 'cross-bucket'
  | 'zip-download'
  | 'folder-download'
  /** The move of a folder. */
  | 'rename';

export type TransferAction =
  'cancel' | 'pause' | 'resume' | 'retry' | 'retry-failures' | 'discard' | 'edit-retry' | 'resolve-conflict';

/** An object that a job could not deal with, and why. */
export interface ObjectFailure {
  key: string;
  error: string;
}

/** One item of the list of transfers, whichever part of the main process runs it. */
export interface TransferRow {
  /** Unique among all sources. */
  id: string;
  /** The record's id in its own source. */
  sourceId: string;
  kind: TransferKind;
  title: string;
  /** The title on as many lines, where it names more than one place. */
  titleLines?: readonly string[] | undefined;
  detail?: string | undefined;
  /** The source's own word. */
  status: string;
  statusLabel: string;
  group: TransferGroup;
  transferredBytes?: number | undefined;
  totalBytes?: number | undefined;
  objectsDone?: number | undefined;
  objectsTotal?: number | undefined;
  error?: string | undefined;
  /** Of a job over many objects. */
  failures?: readonly ObjectFailure[] | undefined;
  /** How many have failed in all, where that is known. */
  failedCount?: number | undefined;
  note?: string | undefined;
  /** What a discard leaves behind, for who is about to confirm it. */
  discardOutcome?: string | undefined;
  /** An ISO text in UTC. */
  updatedAt: string;
  /** What its buttons do, in their order. */
  actions: readonly TransferAction[];
  bucket?: string | undefined;
  key?: string | undefined;
  localPath?: string | undefined;
  owner?: RecordedOwner | undefined;
  editSessionId?: string | undefined;
}

/** How a record stands, as the tables of the sources tell it. */
export type Standing = Pick<TransferRow, 'statusLabel' | 'group' | 'actions'>;

/** The address of an object or a folder; without a key, of the bucket. */
export function s3Uri(bucket: string, key = ''): string {
  return `s3://${bucket}/${key}`;
}

/** The title of what goes from one place to another. */
export function betweenPlaces(verb: string, from: string, to: string) {
  const titleLines = [`${verb} ${from}`, `→ ${to}`];
  return { title: titleLines.join(' '), titleLines };
}

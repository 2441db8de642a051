import { messageOf } from '../answers/messageOf.ts';

export type Side = 'left' | 'right';

export const otherSide = { left: 'right', right: 'left' } as const satisfies Record<Side, Side>;

/** What a pane shows: a place in a bucket, or a folder of this computer. */
export interface PaneLocation {
  kind: 's3' | 'local';
  /** Empty for a local pane, and until one is chosen. */
  bucket: string;
  /** Empty for a bucket's root; otherwise it ends in "/", also for a local pane, which has its folder's path here. */
  prefix: string;
  /** Of a local pane; empty until a folder is chosen. */
  localPath: string;
}

export interface PaneEntry {
  /** The whole key, which ends in "/" for a folder, or the whole path of a file or folder. */
  key: string;
  /** What it is called in its folder. */
  name: string;
  /** In bytes; 0 for a folder. */
  size: number;
  isFolder: boolean;
}

export interface PaneState extends PaneLocation {
  entries: readonly PaneEntry[];
  /** There are more than are listed. */
  isCut: boolean;
  /** Also keys that are not listed: reviewed changes lie deeper. */
  selected: ReadonlySet<string>;
  loading: boolean;
}

/** What is selected in a pane of a bucket, by the keys. */
export interface SelectedItems {
  files: string[];
  folders: string[];
}

export function selectedItems({ selected }: PaneState): SelectedItems {
  const { files = [], folders = [] } = Object.groupBy(selected, (key) =>
    key.endsWith('/') ? 'folders' : 'files',
  );
  return { files, folders };
}

/** How an action has ended; it stays until the next one unless it `lasts` for some milliseconds. */
export interface Notice {
  variant: 'success' | 'danger';
  message: string;
  lasts?: number | undefined;
  /** The place that it has changed, for who wants to go there. */
  result?: PaneLocation | undefined;
}

/** Tells why something has failed. */
export function failureNotice(error: unknown): Notice {
  return { variant: 'danger', message: messageOf(error, 'Unknown error') };
}

/** What comparisons and actions know of the dialog, and can have done there. */
export interface TwoPanes {
  left: PaneState;
  right: PaneState;
  select: (side: Side, keys: ReadonlySet<string>) => void;
  /** Lists what a pane shows once more. */
  refresh: (side: Side) => void;
  /** Something is being changed: meanwhile nothing else can be begun, and the dialog stays open. */
  isWorking: boolean;
  /** Changes something and tells how that has ended; a failure is told as such. */
  work: (change: () => Promise<Notice>) => Promise<void>;
  /** Replaces the notice. */
  tell: (notice: Notice | undefined) => void;
}

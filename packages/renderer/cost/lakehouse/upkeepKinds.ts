import type { TableHealth } from '@corvane/bridge/cost/tables.ts';

interface UpkeepField {
  label: string;
  min: number;
  max: number;
}

interface KindOfUpkeep {
  title: string;
  description: string;
  /** The runs of it, as S3 names them. */
  job: string;
  fields: Record<string, UpkeepField>;
  /** What a smaller number, or turning it on, removes for good. */
  removes?: string;
}

/** The kinds of upkeep that a table gets, by where they stand in its health. */
export const upkeepKinds = {
  compaction: {
    title: 'Join small files',
    description: 'Queries read a few large files faster than many small ones.',
    job: 'icebergCompaction',
    fields: { targetFileSizeMB: { label: 'Size of the files in MB', min: 64, max: 512 } },
  },
  snapshots: {
    title: 'Remove old snapshots',
    description: 'The table can be seen as it was for as long as its snapshots are kept.',
    job: 'icebergSnapshotManagement',
    fields: {
      maxSnapshotAgeHours: { label: 'Keep them for hours', min: 1, max: 1_000_000 },
      minSnapshotsToKeep: { label: 'Keep at least', min: 1, max: 1_000_000 },
    },
    removes: 'Snapshots that S3 removes are gone for good. The table can no longer be seen as it was then.',
  },
  fileRemoval: {
    title: 'Remove unused files',
    description: 'Files that no snapshot needs. This counts for all tables of the bucket.',
    job: 'icebergUnreferencedFileRemoval',
    fields: {
      unreferencedDays: { label: 'Mark them after days', min: 1, max: 1_000_000 },
      nonCurrentDays: { label: 'Delete them after further days', min: 1, max: 1_000_000 },
    },
    removes: 'Files that S3 deletes are gone for good, in all tables of this bucket.',
  },
} satisfies Partial<Record<keyof TableHealth, KindOfUpkeep>>;

export type UpkeepKind = keyof typeof upkeepKinds;

/** A kind of upkeep as `upkeepKinds` tells of it. */
export const kindOfUpkeep = (kind: UpkeepKind): KindOfUpkeep => upkeepKinds[kind];

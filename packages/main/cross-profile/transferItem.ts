import type { CompletedPart } from '@aws-sdk/client-s3';

/** An object that is to be transferred, or all of its versions. */
export interface TransferItem {
  key: string;
  /** Its whole history, oldest first; only the object as it is without it. */
  versions?: readonly ListedVersion[] | undefined;
  /** What stood at its destination when the user agreed to replace it; null for nothing. */
  reviewedETag?: string | null | undefined;
  /** What earlier runs have noted of it, in order. */
  prior?: readonly TransferStep[] | undefined;
}

export interface ListedVersion {
  versionId: string;
  /** A delete marker. */
  isDeletion?: true | undefined;
}

/**
 * What has happened to an object or to one of its versions, as a line of the journal: written down at once, so that nothing is
 * sent twice or counted twice, whatever ends the run.
 */
export interface TransferStep {
  /** Its key at the source. */
  k: string;
  v?: string | undefined;
  /**
   * "skipped": left alone, and done. "copied": the copy is there and right. "removed": so is the original gone. "upload": a copy
   * in parts was begun. "part": one of them is there. "dropped": no parts of it are left.
   */
  s: 'skipped' | 'copied' | 'removed' | 'upload' | 'part' | 'dropped';
  /** Of "copied": its size in bytes. A delete marker has none. */
  z?: number | undefined;
  /** Of "upload". */
  upload?: UploadOfParts | undefined;
  /** Of "part": what its upload is completed with. */
  part?: CompletedPart | undefined;
}

/** A copy in parts at the destination. */
export interface UploadOfParts {
  id: string;
  /** The key of the copy. */
  key: string;
  /** The ETag of the original. */
  eTag: string;
  /** When the original was written, in milliseconds: its metadata can change without its ETag. */
  written?: number | undefined;
  partSize: number;
  /** Parts that came another way have other checksums. */
  route: 'direct' | 'relay';
}

/** Writes a step down. Fails when that is not possible; then nothing more may happen. */
export type NoteStep = (step: TransferStep) => void;

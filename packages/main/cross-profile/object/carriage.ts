import type { Tag } from '@aws-sdk/client-s3';
import type { ObjectHead } from '../../s3/findObject.ts';
import type { TransferStep } from '../transferItem.ts';
import type { TransferRun } from '../transferRun.ts';

/** An object, or one of its versions, on its way. */
export interface Piece {
  key: string;
  versionId?: string | undefined;
  destinationKey: string;
  /** The original as it was just found; nothing when it is gone. */
  source: ObjectHead | undefined;
  /** What is at the destination, and is replaced only while it is the same; nothing when the key is free. */
  found: ObjectHead | undefined;
  prior: readonly TransferStep[];
}

/** An object, or one of its versions, on its way, with what each step of that needs. */
export interface Carriage extends Piece {
  run: TransferRun;
  source: ObjectHead;
  /** By which its copy is known. */
  token: string;
  /** The tags that its copy is to have. */
  tags(): Promise<Tag[]>;
  note(step: Omit<TransferStep, 'k' | 'v'>): void;
}

import type { ListedObject } from '../../s3/listing/folderListing.ts';
import type { Side } from '../transferRun.ts';
import type { InStep } from './lastInStep.ts';

export interface Sides {
  source: Side;
  destination: Side;
}

/** An object of each side, under the same key. */
export interface SharedObject {
  source: ListedObject;
  destination: ListedObject;
  /** What the last run has left there. */
  before?: InStep | undefined;
}

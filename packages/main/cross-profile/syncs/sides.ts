import type { ListedObject } from '../../s3/listing/folderListing.ts';
import type { Side } from '../transferRun.ts';

export interface Sides {
  source: Side;
  destination: Side;
}

/** An object of each side, under the same key. */
export interface SharedObject {
  source: ListedObject;
  destination: ListedObject;
}

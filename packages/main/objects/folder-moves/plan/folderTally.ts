import { archiveClasses } from '@corvane/bridge/bucket-settings/archive.ts';
import type { PrefixMovePlan } from '@corvane/bridge/objects/folderMovePlan.ts';
import { planCopyParts } from '../../../s3/copying/copyParts.ts';
import type { ListedObject } from '../../../s3/listing/folderListing.ts';
import { folderMovePartLimits } from '../limits.ts';
import { destinationKeyFor, isKeyTooLong } from '../prefixes.ts';

const longestSample = 12;

/** Counts the objects of a folder that is to be moved. Holds sums alone, however many there are. */
export class FolderTally {
  objects = 0;
  bytes = 0;
  archived = 0;
  intelligentTiering = 0;
  /** Objects that are copied in parts, and their parts. */
  largeObjects = 0;
  copyParts = 0;
  /** Objects that would get too long a key, that would land in the moved folder again, and whose new key is taken. */
  tooLong = 0;
  nested = 0;
  conflicts = 0;
  readonly sample: PrefixMovePlan['sample'] = [];
  readonly #classes = new Map<string, PrefixMovePlan['storageClasses'][number]>();

  /** What the folder holds of each storage class, that with most bytes first. */
  get storageClasses(): PrefixMovePlan['storageClasses'] {
    return [...this.#classes.values()].sort((one, other) => other.bytes - one.bytes);
  }

  add({ key, size, storageClass }: ListedObject, { source, destination, taken }: Move): void {
    this.objects++;
    this.bytes += size;
    const ofClass = this.#classes.get(storageClass) ?? { storageClass, objects: 0, bytes: 0 };
    this.#classes.set(storageClass, ofClass);
    ofClass.objects++;
    ofClass.bytes += size;
    if (archiveClasses.includes(storageClass)) this.archived++;
    if (storageClass === 'INTELLIGENT_TIERING') this.intelligentTiering++;
    if (size >= folderMovePartLimits.singleCopyLimit) {
      this.largeObjects++;
      this.copyParts += planCopyParts(size, folderMovePartLimits).partCount;
    }

    const to = destinationKeyFor(key, source, destination);
    if (isKeyTooLong(to)) this.tooLong++;
    // The object stays, whether its new key is taken or not.
    else if (to.startsWith(source)) this.nested++;
    else if (taken.has(to)) this.conflicts++;
    if (this.sample.length < longestSample) this.sample.push({ from: key, to });
  }
}

interface Move {
  source: string;
  destination: string;
  /** The keys that are at the destination. */
  taken: ReadonlySet<string>;
}

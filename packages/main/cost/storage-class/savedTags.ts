import type { Tag } from '@aws-sdk/client-s3';
import type { Owner } from '@corvane/bridge/connections/owner.ts';
import { newId } from '../../requests/newId.ts';
import type { WrittenObject } from '../../s3/copying/losableTags.ts';
import type { ObjectHead } from '../../s3/findObject.ts';

/** How many runs are kept, each with so many objects. */
const mostRuns = 5;
export const MAX_TAG_RESTORE_ENTRIES = 5000;

/** What tells an object from one that takes its place. */
interface ObjectFingerprint {
  eTag: string | undefined;
  size: number | undefined;
  /** In milliseconds. */
  lastModified: number | undefined;
}

/** The tags of an object from before its change. */
export interface SavedTags {
  saved: Tag[];
  /** Those after it; missing when they could not be read. */
  after?: Tag[] | undefined;
  versionId: WrittenObject['VersionId'];
  /** Missing when it could not be read after the change. */
  fingerprint?: ObjectFingerprint | undefined;
}

/** What the change of a bucket has left behind for its owner. */
export interface SavedRun {
  bucketName: string;
  owner: Owner;
  /** By key. */
  items: Map<string, SavedTags>;
}

/** Keeps the tags that changes of the storage class have lost, until the program ends. */
export class SavedTagRuns {
  readonly #runs = new Map<string, SavedRun>();

  /** Answers by what the run is found. The oldest makes room. */
  add(run: SavedRun): string {
    const id = newId('sc');
    this.#runs.set(id, run);
    const [oldest = ''] = this.#runs.keys();
    if (this.#runs.size > mostRuns) this.#runs.delete(oldest);
    return id;
  }

  get(id: string): SavedRun | undefined {
    return this.#runs.get(id);
  }

  /** Forgets a run that has nothing left. */
  tidy(id: string): void {
    if (this.#runs.get(id)?.items.size === 0) this.#runs.delete(id);
  }
}

export function fingerprintFromHead({ ETag, ContentLength, LastModified }: ObjectHead): ObjectFingerprint {
  return { eTag: ETag, size: ContentLength, lastModified: LastModified?.getTime() };
}

/** What of an object is not as it was, for the user. */
export function changedFingerprintFields(planned: ObjectFingerprint, current: ObjectFingerprint): string[] {
  const names = { eTag: 'ETag', size: 'size', lastModified: 'last-modified time' };
  return Object.entries(names).flatMap(([field, name]) => {
    const known = field as keyof ObjectFingerprint;
    return planned[known] === current[known] ? [] : name;
  });
}

/** Whether two objects have the same tags, in whatever order. */
export function sameTagSet(some: readonly Tag[], others: readonly Tag[]): boolean {
  const values = new Map(some.map(({ Key = '', Value = '' }) => [Key, Value]));
  return (
    some.length === others.length && others.every(({ Key = '', Value = '' }) => values.get(Key) === Value)
  );
}

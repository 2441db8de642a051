import { hash } from 'node:crypto';
import type { ObjectIdentifier } from '@aws-sdk/client-s3';
import type { EmptyingRefusal } from '@corvane/bridge/objects/emptyBucket.ts';

/** How many refusals are told one by one; the others are only counted. */
export const MAX_EMPTY_BUCKET_ERRORS_KEPT = 100;

/** What a server refused to delete while a bucket was emptied, so that it is neither tried nor counted again. */
export class RefusedItems {
  failed = 0;
  /** Versions that a lock holds. */
  lockedVersions = 0;
  readonly errors: EmptyingRefusal[] = [];
  readonly #ids = new Set<number>();
  readonly #keys = new Set<number>();

  has({ Key, VersionId }: ObjectIdentifier): boolean {
    return this.#ids.has(refusalId(Key, VersionId));
  }

  /** Whether anything of this key was refused. */
  hasKey(key: string): boolean {
    return this.#keys.has(numberOf(key));
  }

  add(refusals: readonly EmptyingRefusal[]): void {
    for (const refusal of refusals) {
      const { key = '', versionId } = refusal;
      const id = refusalId(key, versionId);
      if (this.#ids.has(id)) continue;
      this.#ids.add(id);
      this.#keys.add(numberOf(key));
      this.failed += 1;
      if (isOwnVersion(versionId) && speaksOfLock(refusal)) this.lockedVersions += 1;
      if (this.errors.length < MAX_EMPTY_BUCKET_ERRORS_KEPT) this.errors.push(refusal);
    }
  }
}

/** Whether an id is that of a version, and not what stands for one where a bucket keeps none. */
export function isOwnVersion(versionId: string | undefined): boolean {
  return !!versionId && versionId !== 'null';
}

/** Whether a refusal names Object Lock as its reason. */
export function speaksOfLock({ code, message }: EmptyingRefusal): boolean {
  return /object ?lock|retention|legal ?hold/i.test(`${code} ${message}`);
}

const refusalId = (key = '', versionId = 'null') => numberOf(`${key}\0${versionId}`);

/** Stands for a text. A lock may hold millions of versions, whose names would fill the memory. */
const numberOf = (text: string) => Number.parseInt(hash('sha1', text).slice(0, 12), 16);

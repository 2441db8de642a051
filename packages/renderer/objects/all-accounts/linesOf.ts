import type { AccountListing } from './useUnifiedBuckets.ts';

/** An account's lines in the list: its heading, then its note if it has one, then its buckets up to `end`. */
interface Section {
  listing: AccountListing;
  heading: number;
  firstBucket: number;
  end: number;
}

/** The lines of a list of all accounts' buckets, as `useBucketWalk` takes them. */
export function linesOf(listings: readonly AccountListing[]) {
  const keys: string[] = [];
  const names: (string | undefined)[] = [];
  const add = (key: string, name?: string) => {
    keys.push(key);
    names.push(name);
  };
  const sections = listings.map((listing): Section => {
    const { account, buckets, failure } = listing;
    const heading = keys.length;
    add(account.id);
    if (failure !== undefined || buckets?.length === 0) add(`${account.id} note`);
    const firstBucket = keys.length;
    for (const bucket of buckets ?? []) add(keyOfBucket(account.id, bucket), bucket);
    return { listing, heading, firstBucket, end: keys.length };
  });
  return { keys, names, sections };
}

/** Names a bucket's line: other accounts can have one of the same name. */
export function keyOfBucket(accountId: string, bucket: string): string {
  return `${accountId}/${bucket}`;
}

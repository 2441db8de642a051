import type { ListObjectsV2CommandInput, ListObjectsV2CommandOutput, S3Client } from '@aws-sdk/client-s3';
import { codedError } from '../../errors/codedError.ts';
import { inThousands } from '../../text/inThousands.ts';

/**
 * How many empty pages may come in a row. Servers send some where they pass over deleted objects, up to a thousand with
 * each: so many pass over a million.
 */
const mostEmptyPages = 1000;

/** How many empty pages in a row have led to a page that is still to be asked for, for each client. */
const emptyPages = new WeakMap<S3Client, Map<string, number>>();

/** The failure of an answer that cannot be relied on. */
export function invalidAnswer(message: string): Error {
  return codedError('InvalidResponse', message);
}

/**
 * Refuses an answer without any member of a listing: to the client every web page is an empty one, as from a proxy that asks
 * to sign in.
 */
export function refuseWebPage(member: unknown): void {
  if (member !== undefined) return;
  throw invalidAnswer('What answered is no S3 storage. It may be a proxy, or the web console of the server.');
}

/**
 * Refuses a page with any name in it that does not begin with the prefix: what was deleted by such a listing would not lie in
 * the folder that was to go.
 */
export function refuseOtherKeys(prefix = '', names: string[]): void {
  const other = names.find((name) => !name.startsWith(prefix));
  if (other === undefined) return;
  throw invalidAnswer(
    `Asked for "${prefix}" alone, the server also listed "${other}". Its answer was not used.`,
  );
}

/** Refuses one more page when so many empty ones have come in a row. */
export function refuseEmptyPages(count: number): void {
  if (count <= mostEmptyPages) return;
  const most = inThousands(mostEmptyPages);
  throw invalidAnswer(`The listing does not end: the server sent ${most} empty pages in a row.`);
}

/** Refuses a page of a listing that goes on and on without bringing anything. */
export function refuseEndless(
  client: S3Client,
  input: ListObjectsV2CommandInput,
  { Contents = [], CommonPrefixes = [], NextContinuationToken: next }: ListObjectsV2CommandOutput,
): void {
  const { Prefix, ContinuationToken: token } = input;
  if (next && next === token)
    throw invalidAnswer('The listing does not end: the server leads from one page to the same again.');

  const counts = emptyPages.get(client) ?? new Map<string, number>();
  emptyPages.set(client, counts);
  const placeOf = (page: string | undefined) => JSON.stringify([input.Bucket, Prefix, page]);
  const before = counts.get(placeOf(token)) ?? 0;
  const isEmpty = !CommonPrefixes.length && Contents.every(({ Key }) => Key === Prefix);
  if (next && isEmpty) refuseEmptyPages(before + 1);
  // A refused page stays refused, as it may be asked for again at once.
  counts.delete(placeOf(token));
  if (next && isEmpty) counts.set(placeOf(next), before + 1);
}

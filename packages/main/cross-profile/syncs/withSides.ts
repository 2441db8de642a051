import { isDeepStrictEqual } from 'node:util';
import type { CrossProfileSyncRelationship } from '@corvane/bridge/cross-profile/syncRelationship.ts';
import type { AccountClients, LastingWork } from '../../connections/index.ts';
import { withS3CopyRetry } from '../../s3/copying/copyRetry.ts';
import { findObject } from '../../s3/findObject.ts';
import { listPage } from '../../s3/listing/listPage.ts';
import { openSide } from '../openSide.ts';
import { storageOf } from '../storageOf.ts';
import type { Side } from '../transferRun.ts';
import type { Sides } from './sides.ts';
import { doOverlap } from './syncLocation.ts';

/** Does something with both sides of a relationship. Fails where they overlap, as one would feed the other. */
export async function withSides<Result>(
  accounts: AccountClients,
  { source, destination }: Pick<CrossProfileSyncRelationship, 'source' | 'destination'>,
  work: LastingWork,
  use: (sides: Sides) => Promise<Result>,
): Promise<Result> {
  // Pages that were asked for ahead may still be on their way then, or wait for the network.
  const end = new AbortController();
  const signal = AbortSignal.any([work.signal, end.signal]);
  const lasting: LastingWork = {
    signal,
    onWaiting: (reason) => {
      if (!signal.aborted) work.onWaiting(reason);
    },
  };
  try {
    using from = await openSide(accounts, source, lasting);
    using to = await openSide(accounts, destination, lasting);
    if (doOverlap(source, destination) && (await areInOneStorage(from, to)))
      throw new Error('The saved profiles resolve to overlapping prefixes in the same storage bucket.');
    return await use({ source: from, destination: to });
  } finally {
    end.abort();
  }
}

async function areInOneStorage(one: Side, other: Side): Promise<boolean> {
  if ((await storageOf(one.client)) === (await storageOf(other.client))) return true;
  // A server can have several names. Then what both sides have begins with the very same object.
  const prefixes = [one, other].map(({ location }) => location.prefix ?? '');
  const Prefix = prefixes.toSorted((first, second) => second.length - first.length)[0];
  const [first, second] = await Promise.all(
    [one, other].map(({ client, location: { bucket } }) =>
      withS3CopyRetry(async () => {
        const { Contents: [{ Key } = {}] = [] } = await listPage(client, {
          Bucket: bucket,
          Prefix,
          MaxKeys: 1,
        });
        const found = Key && (await findObject(client, bucket, Key));
        return found ? [Key, found.ETag, found.VersionId, found.LastModified, found.Metadata] : undefined;
      }),
    ),
  );
  return first !== undefined && isDeepStrictEqual(first, second);
}

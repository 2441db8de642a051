import { Readable } from 'node:stream';
import type {
  ListObjectVersionsCommand,
  ListObjectVersionsCommandOutput,
  ObjectVersion,
} from '@aws-sdk/client-s3';
import { codedError } from '../../errors/codedError.ts';
import { lookAtReply } from '../settings/refuseReply.ts';
import { compareKeys } from './compareKeys.ts';

/** A version or a delete marker. */
export interface VersionEntry extends ObjectVersion {
  isDeleteMarker: boolean;
}

type Lists = Pick<ListObjectVersionsCommandOutput, 'Versions' | 'DeleteMarkers'>;

/**
 * S3 tells versions and delete markers in one row, the newest of each key first, which says more than their times: those are
 * whole seconds. The client makes two lists of them. What this answers puts these into the row again, once the command is sent.
 */
export function keepRow(command: ListObjectVersionsCommand): (lists: Lists) => VersionEntry[] {
  let chunks: Buffer[] = [];
  command.middlewareStack.use(
    lookAtReply(async (response) => {
      chunks = await response.body.toArray();
      response.body = Readable.from(chunks);
    }),
  );
  return ({ Versions = [], DeleteMarkers = [] }) => {
    const text = Buffer.concat(chunks).toString('latin1');
    const row = text.match(/<(Version|DeleteMarker)\b/g) ?? [];
    // Some servers overlook what is asked for. To the client, a list of objects is an empty one of versions.
    if (!row.length && text.includes('<ListBucketResult'))
      throw codedError('NotImplemented', 'The server does not list versions.');
    let [version, marker] = [0, 0];
    const entries: VersionEntry[] = [];
    for (const element of row) {
      const isDeleteMarker = element === '<DeleteMarker';
      const entry = isDeleteMarker ? DeleteMarkers[marker++] : Versions[version++];
      if (entry) entries.push(Object.assign(entry, { isDeleteMarker }));
    }
    return entries;
  };
}

/**
 * For servers that tell all versions of a page before its delete markers, and so leave only the times to go by. Nothing changes
 * where a delete marker comes before a version, as it does only in one row.
 */
export function sortByTime(entries: VersionEntry[]): VersionEntry[] {
  const firstMarker = entries.findIndex(({ isDeleteMarker }) => isDeleteMarker);
  if (firstMarker < 0 || entries.slice(firstMarker).some(({ isDeleteMarker }) => !isDeleteMarker))
    return entries;
  return entries.sort(
    (one, other) =>
      compareKeys(one.Key, other.Key) ||
      Number(!!other.IsLatest) - Number(!!one.IsLatest) ||
      timeOf(other) - timeOf(one),
  );
}

function timeOf({ LastModified }: VersionEntry): number {
  return LastModified?.getTime() ?? 0;
}

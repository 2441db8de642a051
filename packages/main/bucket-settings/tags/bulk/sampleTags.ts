import type { S3Client } from '@aws-sdk/client-s3';
import type { TagSample } from '@corvane/bridge/bucket-settings/tags.ts';
import { inLanes } from '../../../async/inLanes.ts';
import { hasCode } from '../../../errors/awsErrors.ts';
import { listPage } from '../../../s3/listing/listPage.ts';
import { readTags } from '../objectTags.ts';

const MAX_SAMPLE_SIZE = 1000;
const MAX_VALUES_PER_KEY = 25;

interface SampleOptions {
  client: () => S3Client;
  bucketName: string;
  prefix: string | undefined;
  /** How many objects to look at; 1,000 at most, and when that is no number. */
  sampleSize: unknown;
  lanes: number;
}

/** Finds the tags in use among the first objects with a prefix. Objects whose tags cannot be read are passed over. */
export async function sampleTags(options: SampleOptions): Promise<TagSample> {
  const { client, bucketName, lanes } = options;
  const { keys, truncated } = await listFirst(options);
  /** How often each value was found, by the tags' keys. */
  const found = new Map<string, Map<string, number>>();
  await inLanes(lanes, keys, async (key) => {
    const tags = await readTags({ client, bucketName, key }).catch((error) => {
      // The next answers may be whole objects, too.
      if (hasCode(error, 'InvalidResponse')) throw error;
      return [];
    });
    for (const tag of tags.filter((tag) => tag.key)) {
      const counts = found.get(tag.key) ?? new Map<string, number>();
      found.set(tag.key, counts.set(tag.value, (counts.get(tag.value) ?? 0) + 1));
    }
  });
  client(); // Fails when the user has gone meanwhile: reads that failed for that say nothing of the tags.

  const tagKeys = [...found.keys()].sort();
  const forEachKey = <Result>(result: (counts: Map<string, number>) => Result) =>
    Object.fromEntries(tagKeys.map((key) => [key, result(found.get(key)!)]));
  const valueCounts = forEachKey(mostFrequent);
  return {
    tagKeys,
    valuesByKey: forEachKey((counts) => mostFrequent(counts).map(({ value }) => value)),
    valueCounts,
    keyCounts: forEachKey((counts) => counts.values().reduce((sum, count) => sum + count, 0)),
    scanned: keys.length,
    truncated,
  };
}

/** The first keys of the listing, as many as are wanted. */
async function listFirst({ client, bucketName, prefix, sampleSize }: SampleOptions) {
  const wanted = typeof sampleSize === 'number' && !Number.isNaN(sampleSize) ? sampleSize : MAX_SAMPLE_SIZE;
  const size = Math.min(Math.max(Math.floor(wanted), 1), MAX_SAMPLE_SIZE);
  const keys: string[] = [];
  let next: string | undefined;
  do {
    const page = await listPage(client(), {
      Bucket: bucketName,
      Prefix: prefix || undefined,
      ContinuationToken: next,
      MaxKeys: size - keys.length,
    });
    keys.push(...(page.Contents ?? []).map(({ Key = '' }) => Key));
    next = page.NextContinuationToken;
  } while (next && keys.length < size);
  return { keys: keys.slice(0, size), truncated: next !== undefined || keys.length > size };
}

function mostFrequent(counts: Map<string, number>): { value: string; count: number }[] {
  return Array.from(counts, ([value, count]) => ({ value, count }))
    .sort((one, other) => other.count - one.count || one.value.localeCompare(other.value))
    .slice(0, MAX_VALUES_PER_KEY);
}

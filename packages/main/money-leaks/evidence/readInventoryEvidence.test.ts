/*
 * Checks which questions readInventoryEvidence puts to the local index and where each answer ends
 * up. The fake index records every query and answers with its running number as the Standard
 * bytes, so a number in the result points back to the question that produced it. The second test
 * covers an index with a gap, which must fail before anything is counted.
 */
import { expect, test } from 'vitest';
import type { LifecycleCandidateQuery, LifecycleIndex } from '../../bucket-settings/index.ts';
import { DEFAULT_DETECTION_OPTIONS as options } from '../rules/detectionOptions.ts';
import { readInventoryEvidence } from './readInventoryEvidence.ts';

const asked: LifecycleCandidateQuery[] = [];
/** An index whose answers tell which question they belong to. */
function indexWith(findGap: LifecycleIndex['provider']['findGap']): LifecycleIndex {
  // The list is shared by the tests, so each new index empties it.
  asked.length = 0;
  return {
    inventory: { completedAt: 0 },
    provider: {
      findGap,
      async aggregate(query) {
        // push returns the new length: the first query gets number 1, the second 2.
        const number = asked.push(query);
        const of = (storageClass: string, bytes: number) => ({ storageClass, bytes, objectCount: 1 });
        // GLACIER comes first and is far larger, so code that took the first class or the total
        // would show up in the numbers.
        const byStorageClass = [of('GLACIER', 1000), of('STANDARD', number)];
        return {
          objectCount: 2,
          bytes: 1000 + number,
          billedBytes40K: 0,
          billedBytes128K: 0,
          byStorageClass,
        };
      },
    },
  };
}
const logs = [{ source: 'cloudtrail', origin: 'trail main', prefix: 'AWSLogs/' }] as const;

test('asks for old objects of each kind, and takes for Standard only what is in it', async () => {
  const index = indexWith(({ versions }) =>
    versions === 'noncurrent' ? 'Current versions only.' : undefined,
  );
  const found = await readInventoryEvidence('films', index, { ...options, logExpirationDays: 400 }, logs);
  const ages = asked.map(({ prefix, olderThanDays, objectSizeGreaterThan = 0 }) => [
    prefix,
    olderThanDays,
    objectSizeGreaterThan,
  ]);
  // The order is part of the check, as the numbers below rely on it. The log prefix is asked at
  // 400 days both times, since 400 exceeds the 90 days for Standard data.
  expect(ages).toEqual([
    ['AWSLogs/', 400, 0],
    ['AWSLogs/', 400, 131_071],
    ['', 90, 0],
    ['', 90, 131_071],
  ]);
  // The third and fourth questions give 3 and 4 bytes. The gap for noncurrent versions leaves only
  // that field undefined.
  expect(found).toMatchObject({
    asOf: '1970-01-01T00:00:00.000Z',
    standardOlder: { objectCount: 1, bytes: 3 },
    standardOlderEligibleForTiering: { objectCount: 1, bytes: 4 },
    noncurrentOlder: undefined,
  });
  // Old logs count in every class, so the first answer gives 1000 + 1 bytes. The tiering part
  // takes only the Standard bytes of the second.
  expect(found.logPrefixOlder.get('AWSLogs/')).toMatchObject({
    bytes: 1001,
    eligibleForTiering: { objectCount: 1, bytes: 2 },
  });
});

test('takes nothing from an index that knows only a part of the bucket', async () => {
  const gap = 'The indexed inventory lists only objects whose keys begin with "a/".';
  await expect(
    readInventoryEvidence(
      'films',
      indexWith(() => gap),
      options,
      [],
    ),
  ).rejects.toThrow(gap);
  expect(asked).toEqual([]);
});

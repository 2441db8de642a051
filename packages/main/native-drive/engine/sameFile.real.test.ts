import { expect, test } from 'vitest';
import { startAwsForTests } from '../../../../test/support/awsForTests.ts';
import { testBucket } from '../../testing/testBucket.ts';
import { TestDrives } from '../testDrives.ts';

const aws = await startAwsForTests({ bucket: { Bucket: 'photos' } });
const { objects, places, put } = testBucket(aws);

/** For more of it: `SAME_FILE_ROUNDS=100 npm test -- sameFile`. */
const rounds = Number(process.env.SAME_FILE_ROUNDS ?? 5);

/** As the operating system does: it keeps a file that could not be saved, and tries again. */
async function saveUntilDone(drives: TestDrives, content: string, baseEtag: string | null) {
  for (let tries = 1; ; tries++) {
    try {
      return await drives.save('f:list.md', content, baseEtag);
    } catch (error) {
      if (tries === 10) throw error;
    }
  }
}

test.for(places)(
  'of two who save a file at %s at once, on a bad line, nobody loses anything',
  { timeout: 20_000 + rounds * 5000 },
  async ([, endpoint]) => {
    using mine = new TestDrives(aws.credentials, endpoint);
    using theirs = new TestDrives(aws.credentials, endpoint);
    await put('list.md', 'first');
    for (const operation of ['PutObject', 'HeadObject', 'ListObjectsV2']) {
      aws.fault(operation, { share: 0.15, seed: 1, cutReplyAfter: 0 });
      aws.fault(operation, { share: 0.1, seed: 2, cutRequestAfter: 0 });
      aws.fault(operation, { share: 0.3, seed: 3, delay: 50 });
    }
    let copies = 0;
    for (let round = 0; round < rounds; round++) {
      const { etag } = await mine.engine
        .stat('drive', 'f:list.md')
        .catch(() => mine.engine.stat('drive', 'f:list.md'));
      const contents = [`mine ${round}`, `theirs ${round}`] as const;
      const saved = await Promise.all([
        saveUntilDone(mine, contents[0], etag),
        saveUntilDone(theirs, contents[1], etag),
      ]);
      copies += saved.filter(({ conflictCopy }) => conflictCopy).length;
      const found = await objects();
      expect(Object.values(found)).toEqual(expect.arrayContaining([...contents]));
      // One of the two has come second.
      expect([copies, Object.keys(found).length]).toEqual([round + 1, round + 2]);
    }
  },
);

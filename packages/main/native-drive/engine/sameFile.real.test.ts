/*
 * Lets two drives save the same file at once, round after round, while requests and replies get
 * lost or come late, and checks that both contents survive. Both start from the same ETag, so one
 * save takes the file's name and the other has to end up in a conflict copy.
 */
import { hash } from 'node:crypto';
import { ListObjectsV2Command } from '@aws-sdk/client-s3';
import { expect, test } from 'vitest';
import { startAwsForTests } from '../../../../test/support/awsForTests.ts';
import { plainMd5FromETag } from '../../s3/eTags.ts';
import { testBucket } from '../../testing/testBucket.ts';
import { TestDrives } from '../testDrives.ts';

const aws = await startAwsForTests({ bucket: { Bucket: 'photos' } });
const { places, put } = testBucket(aws);
const client = aws.client();

/** What is in the bucket, as the checksums of its contents. */
async function contents(): Promise<(string | undefined)[]> {
  // Checksums are enough to find a text again, whatever name its copy was given.
  const { Contents = [] } = await client.send(new ListObjectsV2Command({ Bucket: 'photos' }));
  return Contents.map(({ ETag }) => plainMd5FromETag(ETag));
}

/** For more of it: `SAME_FILE_ROUNDS=100 npm test -- sameFile`. */
const rounds = Number(process.env.SAME_FILE_ROUNDS ?? 5);

/** As the operating system does: it keeps a file that could not be saved, and tries again. */
async function saveUntilDone(drives: TestDrives, content: string, baseEtag: string | null) {
  // Tries again with the same ETag, even if an earlier try did arrive. The tenth failure is passed
  // on, so a lasting fault ends the test.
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
    // Declared outside the loop because the clock below reads it: each round moves both drives on
    // by one minute, which gives the copies of different rounds different names.
    let round = 0;
    // Names of copies tell the minute.
    const now = () => new Date(2027, 0, 1, 0, round);
    using mine = new TestDrives(aws.credentials, endpoint, { now });
    using theirs = new TestDrives(aws.credentials, endpoint, { now });
    await put('list.md', 'first');
    // The seeds keep the choice of faults apart for lost replies, lost requests and delays.
    for (const operation of ['PutObject', 'HeadObject', 'ListObjectsV2']) {
      aws.fault(operation, { share: 0.15, seed: 1, cutReplyAfter: 0 });
      aws.fault(operation, { share: 0.1, seed: 2, cutRequestAfter: 0 });
      aws.fault(operation, { share: 0.3, seed: 3, delay: 50 });
    }
    let copies = 0;
    for (; round < rounds; round++) {
      // The faults hit this request as well, so it gets a second chance.
      const { etag } = await mine.engine
        .stat('drive', 'f:list.md')
        .catch(() => mine.engine.stat('drive', 'f:list.md'));
      // The round is part of the text, so a content left from an earlier round cannot pass for a
      // new one.
      const texts = [`mine ${round}`, `theirs ${round}`] as const;
      const saved = await Promise.all([
        saveUntilDone(mine, texts[0], etag),
        saveUntilDone(theirs, texts[1], etag),
      ]);
      // Copies pile up, one for each round: after the first there are 1 copy and 2 objects, after
      // the fifth 5 copies and 6 objects.
      copies += saved.filter(({ conflictCopy }) => conflictCopy).length;
      const found = await contents();
      expect(found).toEqual(expect.arrayContaining(texts.map((text) => hash('md5', text))));
      // One of the two has come second.
      expect([copies, found.length]).toEqual([round + 1, round + 2]);
    }
  },
);

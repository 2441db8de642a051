/*
 * Transfers whole histories of objects, versions and delete markers alike, on a test server for
 * AWS, and compares what both buckets hold afterwards. A history is a string with one character
 * for each change, which `write` turns into requests and `read` gets back from a bucket. `begin`
 * makes a run, and `transfer` carries the history of "a" and collects the steps noted on the way.
 * Those steps can be given to a later transfer as `prior`, which is how the tests go on after a
 * failure or a kill.
 */
import {
  CreateBucketCommand,
  CreateMultipartUploadCommand,
  DeleteObjectCommand,
  GetObjectCommand,
  ListMultipartUploadsCommand,
  type ListObjectVersionsCommandInput,
  PutBucketVersioningCommand,
  PutObjectCommand,
} from '@aws-sdk/client-s3';
import { beforeEach, expect, test } from 'vitest';
import { startAwsForTests } from '../../../../test/support/awsForTests.ts';
import { listVersionsInRow } from '../../s3/listing/listByMarkers.ts';
import { oddNames } from '../../testing/testNames.ts';
import { beginTestRun, type TestRun } from '../testRun.ts';
import type { TransferItem, TransferStep } from '../transferItem.ts';
import type { Side } from '../transferRun.ts';
import { listHistories, readHistory, requireVersioning } from './listHistories.ts';
import { transferHistory } from './transferHistory.ts';

const aws = await startAwsForTests({ bucket: { Bucket: 'originals' } });
const keepVersions = (Bucket: string, Status: 'Enabled' | 'Suspended' = 'Enabled') =>
  aws.client().send(new PutBucketVersioningCommand({ Bucket, VersioningConfiguration: { Status } }));
// The new bucket has to exist before its versioning can be turned on, so the two steps wait for
// each other.
beforeEach(async () => {
  await aws.client().send(new CreateBucketCommand({ Bucket: 'copies' }));
  await Promise.all(['originals', 'copies'].map((bucket) => keepVersions(bucket)));
});

/** Writes a history, the oldest change first: "-" is a deletion, everything else the content of a version. */
async function write(Bucket: string, Key: string, changes: string): Promise<void> {
  // One request after the other, because their order is the history: "1-2" is a put, a deletion
  // and another put.
  for (const Body of changes) {
    if (Body === '-') await aws.client().send(new DeleteObjectCommand({ Bucket, Key }));
    else await aws.client().send(new PutObjectCommand({ Bucket, Key, Body }));
  }
}

/** The histories of a bucket as `write` takes them. */
async function read(Bucket: string): Promise<Map<string, string>> {
  const histories = new Map<string, string>();
  const { entries } = await listVersionsInRow(aws.client(), { Bucket });
  for (const { Key = '', VersionId, isDeleteMarker } of entries) {
    const get = new GetObjectCommand({ Bucket, Key, VersionId });
    const change = isDeleteMarker ? '-' : await (await aws.client().send(get)).Body!.transformToString();
    // S3 lists the newest change of a key first, so each further one goes in front: "2", then
    // "-2", then "1-2".
    histories.set(Key, change + (histories.get(Key) ?? ''));
  }
  return histories;
}

/** Lets a side list only a few entries at once. */
function inShortPages({ client, location }: Side): Side {
  const send = (command: { input: ListObjectVersionsCommandInput }) => {
    // Seven entries are fewer than the longer histories here have changes, so those are spread
    // over several pages.
    if (command.constructor.name === 'ListObjectVersionsCommand') command.input.MaxKeys = 7;
    return client.send(command as never);
  };
  // Everything but `send` still comes from the real client, by way of the prototype.
  return { client: Object.create(client, { send: { value: send } }), location };
}

const begin = (more: TestRun = {}, endpointUrl?: string) => {
  const account = { ...aws.credentials, endpointUrl };
  return beginTestRun({ source: account, destination: account }, more);
};

/** Transfers the history of "a". Answers the steps that were noted, and how it ended. */
async function transfer(run: Awaited<ReturnType<typeof begin>>, item: Partial<TransferItem> = {}) {
  // A failure is answered as its message and not thrown, so that a test also gets the steps noted
  // before it.
  const steps: TransferStep[] = [];
  const versions = await readHistory(run.source, 'a');
  // `item` is spread last, so a caller can replace the versions, for example with the beginning of
  // a history, or add `prior`.
  const outcome = await transferHistory(run, { key: 'a', versions, ...item }, (step) =>
    steps.push(step),
  ).then(
    () => 'done',
    (error) => error.message,
  );
  return { steps, states: steps.map(({ s }) => s).join(' '), outcome };
}

test('a history whose second name is taken gets the next free one, also when it goes on later', async () => {
  await write('originals', 'a', 'xy-z');
  // This is the name that "keep-both" tries first, with the last eight characters of the job's id
  // as its suffix. As it is taken, the history goes to the numbered name "a-12345678-2".
  await write('copies', 'a-12345678', 'other');
  const run = await begin({ options: { conflictPolicy: 'keep-both' } });
  const versions = await readHistory(run.source, 'a');
  // Only "xy-" is transferred at first. The second call sees all four changes, finds three in
  // `prior` and copies just the "z", under the name found before.
  const { steps } = await transfer(run, { versions: versions.slice(0, 3) });
  expect(await transfer(run, { prior: steps })).toMatchObject({ states: 'copied', outcome: 'done' });
  expect(Object.fromEntries(await read('copies'))).toEqual({ 'a-12345678': 'other', 'a-12345678-2': 'xy-z' });
});

/** The same numbers from 0 to 1 in each run. */
function lots(seed: number): () => number {
  // The seed must not be 0, or the state would stay 0. From 7 comes 7 × 48271 = 337897, and with
  // it about 0.00016. The products stay below 2^53, so no digits get lost.
  let state = seed;
  return () => {
    state = (state * 48_271) % 2_147_483_647;
    return state / 2_147_483_647;
  };
}

test.each([
  ['copy', undefined],
  ['move', aws.endpoint],
] as const)(
  'to %s long histories keeps them as they were, whatever gets lost and whenever the program is killed',
  async (operation, endpointUrl) => {
    const draw = lots(7);
    const written = new Map(
      [...oddNames, 'long'].map((key) => {
        // With the "a" in front, the long history has 21 changes and the others four. Beginning
        // with a version matters, as a deletion in front may be skipped, which the cases "--" and
        // "-1--" further down show.
        const later = Array.from({ length: key === 'long' ? 20 : 3 }, () => 'ab-'[Math.floor(draw() * 3)]);
        return [key, `a${later.join('')}`] as const;
      }),
    );
    await Promise.all(Array.from(written).map(([key, changes]) => write('originals', key, changes)));
    // Set only after the originals are written, as a repeated put would add a version there. From
    // now on, about one in twenty writes takes effect without its answer arriving.
    aws.fault(({ method }) => method === 'PUT' || method === 'DELETE', { cutReplyAfter: 0, share: 0.05 });

    // Outlives the single runs, like notes that are still there after the program was killed.
    const journal = new Map<string, TransferStep[]>();
    const total = [...written.values()].join('').length;
    // Does one run, which is killed once more than `steps` steps are to be noted.
    const work = async (steps: number) => {
      const killed = new AbortController();
      const run = await begin({ job: { operation }, signal: killed.signal }, endpointUrl);
      const source = inShortPages(run.source);
      const carry = async (item: TransferItem) => {
        const prior = journal.get(item.key) ?? [];
        // Entered before the transfer begins, so the next run finds this history even if no step
        // was noted.
        journal.set(item.key, prior);
        // Gets a copy of the notes, since the callback adds to `prior` while the transfer is
        // running.
        await transferHistory(run, { ...item, prior: [...prior] }, (step) => {
          // With 2 steps allowed, two are noted and the third aborts. That one has been done but
          // is missing from the journal, as when a program dies between a deed and its note.
          if (--steps < 0) killed.abort();
          killed.signal.throwIfAborted();
          prior.push(step);
        });
      };
      const carryAll = async (items: TransferItem[]) => {
        // Waits for all of them to end. `Promise.all` would give up at the first failure and let
        // the others run on into the next run.
        const ends = await Promise.allSettled(items.map(carry));
        // Comes before the check of the failures, so that a killed run ends with the abort its
        // caller expects.
        killed.signal.throwIfAborted();
        expect(ends.filter(({ status }) => status === 'rejected')).toEqual([]);
      };
      // Histories from earlier runs are taken up by their keys first, because one whose versions
      // have all been moved does not show up in a listing any more.
      const begun = Array.from(journal.keys(), async (key) => ({
        key,
        versions: await readHistory(source, key),
      }));
      await carryAll(await Promise.all(begun));
      // The listing starts from the beginning and may bring the same histories again; their notes
      // keep them from being copied twice.
      for await (const items of listHistories(source, undefined)) await carryAll(items);
    };
    // Three runs are killed after about a quarter of `total` noted steps each, and the fourth may
    // go on to the end.
    for (let kills = 0; kills < 3; kills += 1) await expect(work(total / 4)).rejects.toThrow('abort');
    await work(Number.POSITIVE_INFINITY);

    expect(await read('copies')).toEqual(written);
    expect(await read('originals')).toEqual(operation === 'move' ? new Map() : written);
    const count = (state: string) => [...journal.values()].flat().filter(({ s }) => s === state).length;
    // There are as many notes as changes, so neither a kill nor a lost answer has led to a second
    // one.
    expect([count('copied'), count('removed')]).toEqual([total, operation === 'move' ? total : 0]);
  },
);

// A history is skipped or carried as a whole, apart from deletions at its beginning. With "skip",
// a destination that ends in a deletion counts as free, so "x-" becomes "x-12-3".
test.each<
  [policy: 'skip' | 'newer' | 'overwrite', there: string, history: string, then: string, states: string]
>([
  ['skip', 'x', '12-3', 'x', 'skipped skipped skipped skipped'],
  ['skip', 'x-', '12-3', 'x-12-3', 'copied copied copied copied'],
  ['newer', 'x', '1-', 'x', 'skipped skipped'],
  ['overwrite', 'x', '1-', 'x1-', 'copied copied'],
  // What they have deleted is not at the source any more, and was never this job's.
  ['overwrite', 'x', '--', 'x', 'skipped skipped'],
  ['overwrite', 'x', '-1--', 'x1--', 'skipped copied copied copied'],
])(
  'with "%s", what is at the destination (%s) is kept, or gets a whole history (%s) on it: %s',
  async (conflictPolicy, there, history, then, states) => {
    // The "0" is deleted by its id right away. So a history like "--" begins with deletions of
    // something that the source no longer has.
    await write('originals', 'a', `0${history}`);
    const [oldest] = await readHistory((await begin()).source, 'a');
    const first = { Bucket: 'originals', Key: 'a', VersionId: oldest!.versionId };
    await aws.client().send(new DeleteObjectCommand(first));
    // Written after the source, so with "newer" the destination wins and the history is skipped.
    await write('copies', 'a', there);
    const run = await begin({ options: { conflictPolicy } });
    expect(await transfer(run)).toMatchObject({ outcome: 'done', states });
    expect(await read('copies')).toEqual(new Map([['a', then]]));
  },
);

test('a version that fails holds back the later ones, and a retry goes on with it', async () => {
  await write('originals', 'a', '12-34');
  // The first two puts get through and the third is refused: "1", "2" and the deletion arrive, "3"
  // fails, and "4" has to wait.
  const end = aws.fault(
    { operation: 'PutObject', bucket: 'copies' },
    { after: 2, status: 403, code: 'AccessDenied', message: 'No.' },
  );
  const job = { operation: 'move' } as const;
  const { steps, outcome } = await transfer(await begin({ job }));
  // The move has removed what arrived, so the oldest version left at the source is the one that
  // failed.
  const [{ versionId }] = (await readHistory((await begin()).source, 'a')) as [{ versionId: string }];
  expect(outcome).toBe(`Version ${versionId}, which holds back 1 later change: No.`);
  expect([await read('originals'), await read('copies')]).toEqual([
    new Map([['a', '34']]),
    new Map([['a', '12-']]),
  ]);
  // Lifts the refusal, so that the retry can get through.
  end();
  // The retry has an id of its own and names the first job, whose steps it gets as `prior`.
  const retry = await begin({ job: { ...job, id: 'xfer_2', firstJobId: 'xfer_12345678' } });
  expect(await transfer(retry, { prior: steps })).toMatchObject({ outcome: 'done' });
  expect([await read('originals'), await read('copies')]).toEqual([new Map(), new Map([['a', '12-34']])]);
});

test('nothing half sent is left of a version that somebody has deleted since', async () => {
  await write('originals', 'a', '1');
  const place = { Bucket: 'copies', Key: 'a' };
  const { UploadId: id = '' } = await aws.client().send(new CreateMultipartUploadCommand(place));
  const upload = { id, key: 'a', eTag: '', partSize: 1, route: 'relay' } as const;
  // The source has no version of this id, so nothing would ever complete the upload. It is dropped
  // before the version that does exist is copied.
  const prior: TransferStep[] = [{ k: 'a', v: 'deleted', s: 'upload', upload }];
  expect(await transfer(await begin(), { prior })).toMatchObject({ states: 'dropped copied' });
  const { Uploads } = await aws.client().send(new ListMultipartUploadsCommand({ Bucket: 'copies' }));
  expect(Uploads).toBeUndefined();
});

test.each([
  ['version', '12', 'PutObject'],
  ['deletion', '1-2', 'DeleteObject'],
])(
  'what somebody else writes at the destination before a %s stays as it is',
  async (_, history, operation) => {
    await write('originals', 'a', history);
    // The other write has to come after "1" has arrived. The second put is the next chance for
    // that with "12", and with "1-2" it is the first deletion.
    const after = operation === 'PutObject' ? 1 : 0;
    aws.fault(
      { operation, bucket: 'copies' },
      { after, times: 1, meanwhile: () => write('copies', 'a', 'x') },
    );
    expect((await transfer(await begin())).outcome).toContain('Somebody else has changed the destination');
    // The foreign "x" stays the newest, and the rest of the history is not put on top of it.
    expect(await read('copies')).toEqual(new Map([['a', '1x']]));
  },
);

test('what was written before a bucket kept versions, and while it keeps no new ones, comes along', async () => {
  await aws.client().send(new CreateBucketCommand({ Bucket: 'old' }));
  // Written before versioning, this version has the id "null", while the next one gets an id of
  // its own.
  await write('old', 'a', '1');
  await keepVersions('old');
  await write('old', 'a', '2');
  const run = await begin({ job: { operation: 'move' } });
  const source = { ...run.source, location: { ...run.source.location, bucket: 'old' } };
  expect(await transfer({ ...run, source }, { versions: await readHistory(source, 'a') })).toMatchObject({
    outcome: 'done',
  });
  expect([await read('old'), await read('copies')]).toEqual([new Map(), new Map([['a', '12']])]);

  await write('old', 'a', '3');
  await keepVersions('old', 'Suspended');
  // While versioning is suspended, the delete marker gets the id "null".
  await write('old', 'a', '-');
  const versions = await readHistory(source, 'a');
  // What is written meanwhile takes the id of the delete marker.
  aws.fault(
    { operation: 'DeleteObject', bucket: 'copies' },
    { times: 1, meanwhile: () => write('old', 'a', '4') },
  );
  // The destination already has "12" from the first job, so this one needs "overwrite" to put more
  // on it.
  const overwriting = await begin({
    job: { id: 'xfer_2', operation: 'move' },
    options: { conflictPolicy: 'overwrite' },
  });
  expect((await transfer({ ...overwriting, source }, { versions })).outcome).toContain('Version null');
  // The deletion has reached the destination, but its marker is not removed from the source: the
  // id "null" now belongs to "4", which would be lost.
  expect([await read('old'), await read('copies')]).toEqual([
    new Map([['a', '4']]),
    new Map([['a', '123-']]),
  ]);
});

test('a version that may be replaced under its id is not deleted for the one before, though an answer was lost', async () => {
  await aws.client().send(new CreateBucketCommand({ Bucket: 'old' }));
  await write('old', 'a', '1');
  const run = await begin({ job: { operation: 'move' } });
  const source = { ...run.source, location: { ...run.source.location, bucket: 'old' } };
  // The original is deleted, and only the answer gets lost, so the client wants to repeat the
  // request.
  aws.fault({ operation: 'DeleteObject', bucket: 'old' }, { cutReplyAfter: 0, times: 1 });
  // The third look is the one before the deletion is repeated.
  const others = { after: 2, times: 1, meanwhile: () => write('old', 'a', '2') };
  aws.fault({ operation: 'HeadObject', bucket: 'old' }, others);
  const versions = await readHistory(source, 'a');
  // The "2" written meanwhile also has the id "null", and a blind repetition would delete it.
  expect((await transfer({ ...run, source }, { versions })).outcome).toContain('was not deleted');
  expect([await read('old'), await read('copies')]).toEqual([new Map([['a', '2']]), new Map([['a', '1']])]);
});

test('a listing goes on behind the key that was dealt with last', async () => {
  // Each key has nine changes, more than the seven of a page, so each history has to be put
  // together from more than one page.
  for (const key of ['a', 'a/b', 'é']) await write('originals', key, '1-2-3-4-5');
  const source = inShortPages((await begin()).source);
  const keysBehind = async (after?: string) => {
    const found: string[] = [];
    for await (const items of listHistories(source, after))
      found.push(...items.map(({ key, versions }) => `${key} ${versions?.length}`));
    return found;
  };
  // Each key comes once with all nine changes, not in parts as the pages were cut.
  expect(await keysBehind()).toEqual(['a 9', 'a/b 9', 'é 9']);
  expect(await keysBehind('a')).toEqual(['a/b 9', 'é 9']);
  expect(await keysBehind('é')).toEqual([]);
  // The key "a/b" merely begins with "a/", and a history belongs to exactly one key.
  expect(await readHistory(source, 'a/')).toEqual([]);
});

test('a destination that keeps no versions refuses a history, and so does a server that lists none', async () => {
  const { source, destination } = await begin();
  // Passes without an error while both buckets keep versions.
  await requireVersioning(source, destination);
  await keepVersions('copies', 'Suspended');
  await expect(requireVersioning(source, destination)).rejects.toThrow(
    '"copies" keeps no new versions at the moment',
  );
  await aws.client().send(new CreateBucketCommand({ Bucket: 'plain' }));
  const plain = { ...destination, location: { ...destination.location, bucket: 'plain' } };
  await expect(requireVersioning(source, plain)).rejects.toThrow('Turn its versioning on');
  // With a source that keeps no versions either, the same destination is not refused.
  await requireVersioning(plain, plain);

  await write('originals', 'a', '12-');
  const run = await begin({ job: { operation: 'move' } });
  // Without the check beforehand, the transfer itself notices it after the first version. It stops
  // before "2" would replace "1", and the source keeps what has not arrived.
  expect((await transfer({ ...run, destination: plain })).outcome).toContain('destination keeps no versions');
  expect([await read('plain'), await read('originals')]).toEqual([
    new Map([['a', '1']]),
    new Map([['a', '2-']]),
  ]);

  const refusal = 'The server does not list versions. Transfer "Current versions only" instead.';
  const listing = { operation: 'ListObjectVersions' };
  // First the server says by an error code that it cannot list versions.
  aws.fault(listing, { times: 1, status: 501, code: 'NotImplemented' });
  await expect(readHistory(source, 'a')).rejects.toThrow(refusal);
  // Now it overlooks what the query asks for and sends no error code, and the refusal has to be
  // the same.
  aws.fault(listing, { ignoreQuery: true });
  await expect(readHistory(source, 'a')).rejects.toThrow(refusal);
});

/*
 * Checks which unfinished jobs keep somebody from starting work on the same objects, and that two
 * jobs begun at once cannot both pass. The table sets each undertaking against variants of one
 * move from old/ to new/, while the last test starts two opposite moves without waiting for the
 * first.
 */
import { expect, test } from 'vitest';
import type { JobPlaces, SomeObjects } from './jobPlaces.ts';
import { refuseMeeting, startApart, type Undertaking } from './refuseMeeting.ts';

/**
 * Without keys this is everything under the prefix; with them only those objects, named by their
 * whole keys.
 */
const place = (prefix: string, ...keys: string[]): SomeObjects => ({
  endpoint: 'aws',
  bucketName: 'photos',
  prefix,
  ...(keys.length > 0 && { keys: new Set(keys) }),
});
const move: JobPlaces = {
  jobId: 'mv_1',
  from: place('old/'),
  to: place('new/'),
  isMove: true,
  state: 'running',
  remedy: 'Finish it.',
};
/**
 * All share the id "mv_1", so whoever resumes that job is hindered by none of them.
 */
const jobs = {
  'a running move': move,
  'a paused move': { ...move, state: 'resting' },
  'a move with failures': { ...move, state: 'ended' },
  'a move of two files': { ...move, from: place('', 'old/a', 'b'), to: place('new/', 'new/a', 'new/b') },
  'a running copy': { ...move, isMove: false },
  'a copy that overwrites': { ...move, isMove: false, replaces: true },
} satisfies Record<string, JobPlaces>;
const every = Object.keys(jobs) as (keyof typeof jobs)[];
/**
 * Goes by the order of the entries in `jobs`, so a new one belongs at the end.
 */
const [running, paused, , files, , overwriting] = every;

// "older/" does not begin with "old/", so the two do not meet. A resting move lets others bring
// objects to its folders, but not take from them. Emptying its source hinders every job, even a
// copy or one that has ended.
test.each<[string, Undertaking, (string | undefined)[]]>([
  ['copy the old folder', { takes: [place('old/')] }, [running, paused, files]],
  ['copy the new folder', { takes: [place('new/')] }, [running, paused, files]],
  ['copy something beside them', { takes: [place('older/')], brings: [place('newer/')] }, []],
  ['copy from another server', { takes: [{ ...place('old/'), endpoint: 'https://storage.example' }] }, []],
  ['bring something to the new folder', { takes: [place('x/')], brings: [place('new/')] }, [running, files]],
  [
    'move something to the new folder',
    { takes: [place('x/')], empties: true, brings: [place('new/')] },
    [running, files, overwriting],
  ],
  ['delete a folder in the old one', { takes: [place('old/a')], empties: true }, every],
  ['delete the new folder', { takes: [place('new/')], empties: true }, [running, paused, files]],
  ['empty the bucket', { takes: [place('')], empties: true }, every],
  ['delete files that are to move', { takes: [place('', 'x', 'old/a')] }, [running, paused, files]],
  ['delete another file', { takes: [place('', 'old')] }, []],
  ['go on with that move', { takes: [place('old/')], empties: true, resumedJob: 'mv_1' }, []],
  ['go on with another move', { takes: [place('new/')], resumedJob: 'mv_2' }, [running, files]],
])('who wants to %s hears of the jobs that are in the way', async (_, undertaking, inTheWay) => {
  // Each job is asked about alone, because a refusal names only the first one in the way.
  const refusals = await Promise.allSettled(
    every.map((name) => refuseMeeting({ listJobPlaces: async () => [jobs[name]] }, undertaking)),
  );
  expect(every.filter((_, index) => refusals[index]!.status === 'rejected')).toEqual(inTheWay);
});

test('of two jobs that begin at once on the same objects, one is refused', async () => {
  const begun: JobPlaces[] = [];
  const work = { listJobPlaces: async () => [...begun] };
  const start = (job: JobPlaces) =>
    startApart(work, { takes: [job.from], empties: true, brings: [job.to] }, async () => {
      // Gives way before the job is listed. If the starts did not take turns, the second would
      // find the list still empty and begin too.
      await Promise.resolve();
      begun.push(job);
    });
  // The same folders in the other direction: it takes from where the first move brings its
  // objects.
  const back = { ...move, jobId: 'mv_2', from: move.to, to: move.from };
  const outcomes = await Promise.allSettled([start(move), start(back)]);
  expect(outcomes).toMatchObject([
    { status: 'fulfilled' },
    {
      reason: {
        code: 'UnfinishedMove',
        message:
          'The move of s3://photos/old/ to s3://photos/new/ is still running and works in the same folders. Wait until it has finished: Transfers shows how far it is.',
      },
    },
  ]);
});

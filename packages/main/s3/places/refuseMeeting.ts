import { visibleName } from '@corvane/bridge/visibleText.ts';
import { codedError } from '../../errors/codedError.ts';
import { inTurn } from '../settings/inTurn.ts';
import { doMeet, type JobPlaces, type SomeObjects } from './jobPlaces.ts';

/** What somebody is about to do with many objects. */
export interface Undertaking {
  /** What is copied, moved, deleted, or compared with something else. */
  takes: readonly SomeObjects[];
  /** Whether nothing is to be left there. */
  empties?: boolean;
  brings?: readonly SomeObjects[];
  /** The job that goes on with it. Those that rest let it pass: one of the two was asked about the other when it began. */
  resumedJob?: string | undefined;
}

/** Who knows the unfinished jobs of all features. */
export interface KnowsJobs {
  listJobPlaces(): Promise<JobPlaces[]>;
}

/**
 * Why an unfinished job is in the way that works on the same objects, and how to go on. While these move, each is in only one of
 * two folders: a copy of one of them would lack the others, and whoever deletes what looks like a leftover loses them.
 */
export async function findMeeting(work: KnowsJobs, undertaking: Undertaking): Promise<string | undefined> {
  const { resumedJob } = undertaking;
  const others = (await work.listJobPlaces()).filter(
    ({ jobId, state }) => !resumedJob || (state === 'running' && jobId !== resumedJob),
  );
  const job = others.find((other) => isInTheWay(other, undertaking));
  return job && describe(job);
}

/** Fails with what `findMeeting` answers. */
export async function refuseMeeting(work: KnowsJobs, undertaking: Undertaking): Promise<void> {
  const reason = await findMeeting(work, undertaking);
  if (reason) throw codedError('UnfinishedMove', reason);
}

/** Begins a job unless `refuseMeeting` fails. One begins after the other, so that each hears of those before. */
export async function startApart<Job>(
  work: KnowsJobs,
  undertaking: Undertaking,
  start: () => Job | Promise<Job>,
): Promise<Job> {
  return await inTurn('jobs', { bucketName: '' }, async () => {
    await refuseMeeting(work, undertaking);
    return await start();
  });
}

function isInTheWay(
  { from, to, isMove, replaces, state }: JobPlaces,
  { takes, empties = false, brings = [] }: Undertaking,
): boolean {
  const meets = (places: readonly SomeObjects[], ...others: SomeObjects[]) =>
    places.some((place) => others.some((other) => doMeet(place, other)));
  // The job would take what it no longer finds for moved or copied.
  if (empties && meets(takes, from)) return true;
  // The job could replace the last copy of what is moved there.
  if (empties && replaces && state === 'running' && meets(brings, to)) return true;
  if (!isMove || state === 'ended') return false;
  // One of the two could take the other's object for its own copy, and both would be deleted.
  return meets(takes, from, to) || (state === 'running' && meets(brings, from, to));
}

function describe({ from, to, isMove, state, remedy }: JobPlaces): string {
  const [source, destination] = [from, to].map(({ bucketName, prefix }) =>
    visibleName(`s3://${bucketName}/${prefix}`),
  );
  const job = `The ${isMove ? 'move' : 'copy'} of ${source} to ${destination}`;
  if (state === 'running')
    return `${job} is still running and works in the same folders. Wait until it has finished: Transfers shows how far it is.`;
  if (state === 'resting')
    return `${job} has not finished${isMove ? ', and its objects are spread over both' : ''}. ${remedy}`;
  return `${job} has left some objects where they were. ${remedy}`;
}

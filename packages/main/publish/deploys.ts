/*
 * Carries out a plan that has been locked for one site: files go up, CloudFront is told to drop
 * its old copies, and then the objects without a file are removed, followed by a second
 * invalidation. A run begins only for the owner that the plan was made for, and only while no
 * other run has the same environment. The records tie the steps together: paths are noted as stale
 * before a bucket changes, and forgotten once an invalidation for them exists. So a run that
 * breaks off in between leaves the next one enough to go on with.
 */
import { setTimeout as wait } from 'node:timers/promises';
import type { CloudFront } from '@aws-sdk/client-cloudfront';
import { type DeployOutcome, siteRequests } from '@corvane/bridge/publish/sites.ts';
import type { SyncItem, SyncRow } from '@corvane/bridge/two-panes/localSync.ts';
import { inLanes } from '../async/inLanes.ts';
import { holdClient, isSameOwner, type RunningWork, SignInRuns } from '../connections/index.ts';
import { createInvalidation } from '../delivery/index.ts';
import { codedError } from '../errors/codedError.ts';
import { messageOf } from '../errors/messageOf.ts';
import { BucketTarget } from '../two-panes/index.ts';
import type { LockedDeploy } from './lockedDeploy.ts';
import type { PublishServices } from './publishServices.ts';
import { gatherPaths, visitorPaths } from './visitorPaths.ts';

/** How many files go up side by side. */
const lanes = 12;
/** In milliseconds, between two looks whether CloudFront has dropped its old copies. That takes it a minute or two. */
const pause = 5_000;

/** Brings sites to their buckets. A deploy that was broken off is completed by the next one. */
export class Deploys extends SignInRuns<LockedDeploy> {
  readonly name = 'site deploys';
  readonly requests = { deploy: siteRequests.zavuPublishDeploy };
  readonly #services: PublishServices;

  constructor(services: PublishServices) {
    super(services.identity);
    this.#services = services;
  }

  /** `onProgress` hears how many files have been dealt with. */
  run(plan: LockedDeploy, onProgress: (done: number) => void): Promise<DeployOutcome> {
    const { id } = plan.environment;
    // The plan carries the owner it was made for; under another sign-in its bucket and
    // distribution would be reached with the wrong rights.
    if (!isSameOwner(plan.owner, this.#services.identity.currentOwner()))
      throw codedError(
        'ConnectionChanged',
        'Somebody else has signed in since the preview. Look at the changes again.',
      );
    // Compares environments, not plans: a second plan for the same site is refused too, while this
    // check lets another site through.
    if (this.runs.some(({ environment }) => environment.id === id))
      throw codedError('DeployRunning', 'This site is being deployed already.');
    return this.begin(plan, (signal) => deploy(this.#services, plan, { signal, onProgress }));
  }

  describeWork(): RunningWork | undefined {
    if (!this.isActive()) return undefined;
    const outcome = 'A site is deployed only in part. Deploy it again to complete it.';
    return { phrase: 'deploys of a site', rank: 3, outcome, ifLeft: outcome };
  }
}

interface Run {
  signal: AbortSignal;
  onProgress: (done: number) => void;
}

async function deploy(
  services: PublishServices,
  plan: LockedDeploy,
  { signal, onProgress }: Run,
): Promise<DeployOutcome> {
  const { records, ask, transfers } = services;
  const { environment, uploads, gone, root, owner } = plan;
  const { id, bucket, prefix, startPage, distributionId } = environment;
  const pathsOf = (items: readonly { relativePath: string }[]) =>
    items.flatMap(({ relativePath }) => visitorPaths(relativePath, startPage));
  // `ask` is given no signal, so an abort is noticed here, before the next question goes out.
  const askHere = <Reply>(question: (cloudFront: CloudFront) => Promise<Reply>) => {
    signal.throwIfAborted();
    return ask(question);
  };
  const invalidate = async () => {
    const stale = records.stalePaths(id);
    const paths = gatherPaths(environment, stale);
    // Without an `invalidationId` the caller has nothing to wait for, and goes straight on to the
    // removals.
    if (!paths.length) return { paths };
    const made = await askHere((cloudFront) => createInvalidation(cloudFront, { distributionId, paths }));
    // Comes after the request has succeeded: if that throws, the paths stay noted for the next
    // deploy. Only the list read above is forgotten.
    records.forgetStale(id, stale);
    return { paths, invalidationId: made.Id };
  };

  const target = new BucketTarget(
    {
      id: plan.id,
      owner,
      parts: [],
      folder: { kind: 'local', path: root },
      bucket: { kind: 's3', bucket, prefix },
      isUpload: true,
      actions: [],
      rows: new Map(uploads.map((row) => [row.relativePath, row])),
    },
    holdClient(services),
    transfers.uploads,
    { isSite: true },
  );
  // From now on also who deploys after a kill, and finds nothing to upload, knows what visitors may still see.
  records.noteUploads(
    id,
    uploads.map((row) => target.keyOf(row)),
    pathsOf(uploads.filter((row) => row.target)),
  );
  // Counts uploads and removals together, so with 10 uploads and 2 removals it ends at 12.
  let done = 0;
  // Each step is awaited before the next begins. When one fails, `uploadAll` throws and the later
  // steps never start, so no page goes up that needs a file which did not.
  for (const step of inOrder(uploads, startPage))
    await uploadAll(step, async (row) => {
      const eTag = await target.copy(row, { signal, onProgress() {} });
      // Noted file by file, not at the end, so that a deploy broken off halfway still leaves a
      // record of what has arrived.
      records.noteUploaded(id, [{ key: target.keyOf(row), eTag }]);
      onProgress(++done);
    });
  const { paths, invalidationId } = await invalidate();
  if (!gone.length) return { uploaded: uploads.length, deleted: 0, paths };

  // Pages that CloudFront still has ask for them.
  if (invalidationId)
    await untilDone(signal, async () => {
      // Tells the same number again at each look, since no file is dealt with while waiting.
      onProgress(done);
      const { Invalidation } = await askHere((cloudFront) =>
        cloudFront.getInvalidation({ DistributionId: distributionId, Id: invalidationId }),
      );
      // A reply without an invalidation counts as not completed, and the waiting goes on.
      return Invalidation?.Status === 'Completed';
    });
  // As with the uploads, the paths are noted before the first object goes. The list of keys is
  // empty because nothing is written.
  records.noteUploads(id, [], pathsOf(gone));
  await uploadAll(gone, async (item: SyncItem) => {
    signal.throwIfAborted();
    await target.remove(item);
    // Follows the removal, so that an object whose removal failed is not noted as deleted.
    records.noteDeleted(id, item.realName);
    onProgress(++done);
  });
  // Covers the paths noted since the first invalidation. Nobody waits for this one to complete, as
  // no step depends on it.
  const after = await invalidate();
  return {
    uploaded: uploads.length,
    deleted: gone.length,
    paths: gatherPaths(environment, [...paths, ...after.paths]),
  };
}

/** What pages load comes before them, and the page that leads to all others comes last. */
function inOrder(uploads: readonly SyncRow[], startPage: string): SyncRow[][] {
  // Puts each row in exactly one step. With the start page `index.html`, the files `app.js`,
  // `about.HTM` and `index.html` become three steps of one file each. A start page without an HTML
  // ending still comes last.
  const isPage = ({ relativePath }: SyncRow) => /\.html?$/i.test(relativePath);
  const isStart = ({ relativePath }: SyncRow) => relativePath === startPage;
  return [
    uploads.filter((row) => !isPage(row) && !isStart(row)),
    uploads.filter((row) => isPage(row) && !isStart(row)),
    uploads.filter(isStart),
  ];
}

/** Settles when none is under way any more. After a failure none begins. */
async function uploadAll<Item extends { relativePath: string }>(
  items: readonly Item[],
  work: (item: Item) => Promise<void>,
): Promise<void> {
  // Holds the first failure only. Errors are caught within each lane, so `inLanes` does not reject
  // early: copies under way finish, and the remaining items return at once.
  let failure: Error | undefined;
  await inLanes(lanes, items, async (item) => {
    if (failure) return;
    await work(item).catch((error: unknown) => {
      failure ??= codedError(
        'DeployFailed',
        `${item.relativePath}: ${messageOf(error)} Deploy again to complete the site.`,
      );
    });
  });
  if (failure) throw failure;
}

async function untilDone(signal: AbortSignal, isDone: () => Promise<boolean>): Promise<void> {
  // Looks before it pauses, so an invalidation that is completed already costs no wait. An abort
  // during the pause rejects it and ends the deploy.
  while (!(await isDone())) await wait(pause, undefined, { signal });
}

/*
 * Keeps the running backfills of a sign-in, and checks and bounds what the window asks before
 * anything is sent. A preview only lists and answers with counts and a sample. A start checks its
 * input synchronously, then hands the run to `begin` and returns, so later failures reach the
 * window as progress news and not as an answer. Cancelling looks the run up by its id and ends it
 * through the signal that `runBackfill` watches.
 */
import { type Backfill, type BackfillPreview, backfillEvents } from '@corvane/bridge/lambda/backfill.ts';
import type { KeyFilter } from '@corvane/bridge/lambda/notificationConflicts.ts';
import {
  type BackgroundOwner,
  type RunningWork,
  SignInRuns,
  uninterrupted,
} from '../../connections/index.ts';
import { push } from '../../requests/bridge.ts';
import { isFilled, isText, numberWithin, requireBucketName, requireInput } from '../../requests/inputs.ts';
import { holdAws } from '../holdAws.ts';
import type { LambdaServices } from '../serviceClients.ts';
import { listMatchingObjects } from './listMatchingObjects.ts';
import { type BackfillNews, runBackfill } from './runBackfill.ts';

const MAX_BACKFILL_OBJECTS = 100_000;
/**
 * What is asked beyond the range is brought back into it, so 0 becomes 1. Without a number the
 * callers' second argument holds: 10,000 objects, or 10 lanes.
 */
const limitWithin = numberWithin(1, MAX_BACKFILL_OBJECTS, Math.round);
const concurrencyWithin = numberWithin(1, 50, Math.round);

interface Scope extends KeyFilter {
  bucketName: string;
  region: string;
  maxObjects?: number | undefined;
}

/** The backfills that run. They end with the sign-in that they were begun for. */
export class Backfills extends SignInRuns<{ backfillId: string }> implements BackgroundOwner {
  readonly name = 'backfills';
  readonly #services: LambdaServices;

  constructor(services: LambdaServices) {
    super(services.identity);
    this.#services = services;
  }

  async preview({ region, bucketName, maxObjects, ...filter }: Scope): Promise<BackfillPreview> {
    const aws = holdAws(this.#services, region);
    requireBucketName(bucketName);
    const limit = limitWithin(maxObjects, 10_000);
    const { objects, truncated } = await listMatchingObjects(aws.s3, { ...filter, bucketName, limit });
    return {
      count: objects.length,
      totalBytes: objects.reduce((total, { size }) => total + size, 0),
      sample: objects.slice(0, 20).map(({ key }) => key),
      truncated,
    };
  }

  /** Begins one, which then tells the window how far it is. */
  start({ backfillId, ...asked }: Backfill & { backfillId: string }): void {
    // This and the checks below must stay ahead of `begin`: what they throw becomes the answer to
    // the request.
    const aws = holdAws(this.#services, asked.region);
    requireInput(isText(backfillId) && /^[a-z\d-]{8,64}$/i.test(backfillId), 'Invalid backfill id');
    // Ids are compared with running backfills only, so the id of one that has ended can be used
    // again.
    requireInput(!this.#find(backfillId), 'Backfill already running');
    requireBucketName(asked.bucketName);
    requireInput(isFilled(asked.functionName), 'A function is required');
    // `asked` itself stays as it came, since it is sent back with each piece of news. Only
    // `backfill` carries the bounded numbers.
    const { maxObjects, concurrency, ...rest } = asked;
    const backfill = {
      ...rest,
      limit: limitWithin(maxObjects, 10_000),
      concurrency: concurrencyWithin(concurrency, 10),
    };
    const { getMainWindow } = this.#services;
    // The window may be closed and opened again meanwhile.
    const tell = (news: BackfillNews) =>
      push(getMainWindow()?.page, backfillEvents.onLambdaBuilderBackfillProgress, {
        backfillId,
        asked,
        ...news,
      });
    // It goes on after the request that has begun it, and has an end of its own.
    void uninterrupted(() =>
      this.begin({ backfillId }, (signal) => runBackfill(aws, backfill, { signal, tell })),
    );
  }

  cancel(backfillId: string): void {
    const run = this.#find(backfillId);
    requireInput(run, 'No running backfill with that id');
    // This only asks the run to stop. Calls under way still finish, and the last news with the
    // final counts comes after this returns.
    this.end(run);
  }

  describeWork(): RunningWork | undefined {
    if (!this.isActive()) return undefined;
    const outcome = 'A backfill that is ended has sent its function only a part of the objects.';
    return { phrase: 'backfills of functions', rank: 7, outcome, ifLeft: outcome };
  }

  #find(backfillId: string) {
    return this.runs.find((run) => run.backfillId === backfillId);
  }
}

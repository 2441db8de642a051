/*
 * Exercises the scheduler with a stopped clock, schedules held in a variable, and small functions
 * in place of the scans and the sign-in. Before each test those functions are built anew; `look`
 * then stores one schedule, ticks a new scheduler once and hands back what is stored afterwards.
 * The functions read the shared `schedules` and `scans` whenever they are called, so a test can
 * change either between two ticks, or in the midst of one. What was written, the calls of `start`
 * and the statuses in `audited` are what gets checked.
 */
import type { PiiScan } from '@corvane/bridge/security-scan/scans.ts';
import type { ScheduledScan } from '@corvane/bridge/security-scan/schedules.ts';
import { beforeEach, expect, test, vi } from 'vitest';
import { codedError } from '../../errors/codedError.ts';
import { type ScanSchedulerDeps, type Schedules, SecurityScanScheduler } from './securityScanScheduler.ts';

const now = Date.parse('2027-01-02T12:00:00Z');
/**
 * Gives the same text as the scheduler's `hoursFromNow` while the clock stands at `now`, so times
 * can be compared as strings: hours(-1) is 2027-01-02T11:00:00.000Z.
 */
const hours = (count: number) => new Date(now + count * 3_600_000).toISOString();
const due: ScheduledScan = {
  bucket: 'photos',
  region: 'us-east-1',
  cadenceHours: 24,
  enabled: true,
  profile: 'work',
  identity: '1:ada',
  nextRunAt: hours(-1),
};
/**
 * An hour after its start: the turn at -1 was taken, and 24 hours on from there is 23.
 */
const started: ScheduledScan = {
  ...due,
  nextRunAt: hours(23),
  lastRunAt: hours(-1),
  lastRunId: 'r1',
  lastStatus: 'started',
};
/**
 * The code goes into `optionsJson`, where the scheduler looks for it. Without one,
 * `JSON.stringify` drops the undefined field and leaves {}.
 */
const run = (status: PiiScan['status'], error?: string, errorCode?: string) =>
  ({ id: 'r1', status, error, optionsJson: JSON.stringify({ errorCode }) }) as PiiScan;

let schedules: Schedules;
let scans: PiiScan[];
let audited: (string | undefined)[];
let deps: ScanSchedulerDeps & { start: ReturnType<typeof vi.fn<ScanSchedulerDeps['start']>> };

beforeEach(() => {
  vi.useFakeTimers({ toFake: ['Date'], now });
  scans = [];
  audited = [];
  deps = {
    // A copy, so that nothing changes in the store except through `write`.
    read: () => structuredClone(schedules),
    write: (all) => {
      schedules = JSON.parse(JSON.stringify(all));
    },
    session: () => ({ profile: 'work', ready: true, scope: 'ada' }),
    identity: async () => ({ identity: '1:ada', scope: 'ada' }),
    start: vi.fn(async () => 'r1'),
    scan: (id) => scans.find((scan) => scan.id === id),
    compare: () => ({ newlyPublic: 2, resolvedPublic: 1, sampleKeys: ['a', 'b'] }),
    audit: ({ lastStatus }) => void audited.push(lastStatus),
  };
  return () => void vi.useRealTimers();
});

/** What a look makes of a schedule. */
async function look(schedule: ScheduledScan, changed: Partial<ScanSchedulerDeps> = {}) {
  schedules = { id: schedule };
  await new SecurityScanScheduler({ ...deps, ...changed }).tick();
  return schedules.id!;
}

test('runs once when due, follows the scan to its end, and tells what has become public since the one before', async () => {
  const scheduler = new SecurityScanScheduler(deps);
  schedules = { id: { ...due, lastSuccessfulRunId: 'r0' }, later: { ...due, nextRunAt: hours(1) } };
  // The second call finds the first one still at work and returns at once, so the scan starts
  // once.
  await Promise.all([scheduler.tick(), scheduler.tick()]);
  // Counted from now, not from the missed turn: 0 + 24, where the turn at -1 would have given 23.
  expect(schedules.id).toMatchObject({ lastStatus: 'started', lastRunId: 'r1', nextRunAt: hours(24) });
  scans = [run('running')];
  await scheduler.tick();
  scans = [run('success'), { ...run('success'), id: 'r0' }];
  await scheduler.tick();
  await scheduler.tick();
  expect(deps.start).toHaveBeenCalledOnce();
  expect(schedules.id).toMatchObject({
    lastStatus: 'success',
    lastSuccessfulRunId: 'r1',
    comparisonRunId: 'r0',
    newlyPublicCount: 2,
    resolvedPublicCount: 1,
    publicDiffSample: ['a', 'b'],
  });
  // Moving `nextRunAt` on before the start is written as well, but it changes neither status,
  // error nor run id and so is not audited.
  expect(audited).toEqual(['started', 'success']);
  expect(schedules.later).toEqual({ ...due, nextRunAt: hours(1) });
});

test.each<[string, Partial<ScheduledScan>]>([
  ['the first scan', {}],
  ['the scan after the history was cleared', { lastSuccessfulRunId: 'gone' }],
])('%s is compared with none', async (_, more) => {
  // `compare` would answer 2 and 1, so the zeros show that it was not asked.
  scans = [run('success')];
  const ended = await look({ ...started, ...more });
  expect(ended).toMatchObject({ newlyPublicCount: 0, resolvedPublicCount: 0, publicDiffSample: [] });
  expect(ended.comparisonRunId).toBeUndefined();
});

/**
 * Speaks of SSO and of signing in, yet comes with the code AccessDenied: the code decides, so the
 * schedule fails and does not wait for a sign-in.
 */
const refusal = 'User: arn:aws:sts::1:assumed-role/AWSReservedSSO_Dev/ada is not authorized. Sign in.';
test.each<[string, PiiScan | undefined, Partial<ScheduledScan>]>([
  ['was refused', run('failed', refusal, 'AccessDenied'), { lastStatus: 'failed', lastError: refusal }],
  [
    'lost its sign-in',
    run('failed', 'Too old.', 'ExpiredToken'),
    { lastStatus: 'waiting-auth', nextRunAt: hours(0) },
  ],
  [
    'was left by its user',
    run('cancelled', 'Stopped because you signed out.', 'NotLoggedIn'),
    { lastStatus: 'waiting-auth', nextRunAt: hours(0) },
  ],
  ['was stopped', run('cancelled'), { lastStatus: 'failed', lastError: 'Scan cancelled' }],
  [
    'was cleared',
    undefined,
    { lastError: 'The scheduled scan record is missing. Reconfigure the schedule to run a new check.' },
  ],
])('says of a scan that %s whether it waits for a sign-in or for its next turn', async (_, end, expected) => {
  scans = end ? [end] : [];
  expect(await look(started)).toEqual({
    ...started,
    lastStatus: 'failed',
    lastError: expect.any(String),
    ...expected,
  });
  // Even where the next turn has moved to now, this look starts nothing; that is left to the next
  // one.
  expect(deps.start).not.toHaveBeenCalled();
});

const unknown = { profile: undefined, identity: undefined };
const review = { enabled: false, lastStatus: 'review-required' };
test.each<[string, Partial<ScheduledScan>, object]>([
  ['of nobody', unknown, review],
  ['of nobody that is paused', { ...unknown, enabled: false }, {}],
  ['every 1.5 hours', { cadenceHours: 1.5 }, review],
  ['every 721 hours', { cadenceHours: 721 }, review],
  ['at no time', { nextRunAt: 'soon' }, review],
  ['at no time that is paused', { nextRunAt: 'soon', enabled: false }, {}],
  ['that is paused', { enabled: false }, {}],
])('starts nothing for a schedule %s', async (_, more, expected) => {
  const stored = JSON.parse(JSON.stringify({ ...due, ...more }));
  const left = await look(stored);
  // Only an enabled schedule is turned off with a reason. A paused one stays as it was, even with
  // a time that cannot be read.
  expect(left).toEqual({
    ...stored,
    ...('enabled' in expected && { lastError: expect.any(String) }),
    ...expected,
  });
  expect(deps.start).not.toHaveBeenCalled();
});

test.each<[string, Partial<ScanSchedulerDeps>, string | undefined, string | undefined]>([
  [
    'nobody is signed in',
    { session: () => ({ profile: 'work', ready: false, scope: undefined }) },
    'waiting-auth',
    'Sign in to work to resume this overdue scan. No scan was started.',
  ],
  [
    'another profile is signed in',
    { session: () => ({ profile: 'home', ready: true, scope: 'bob' }) },
    'waiting-auth',
    'Sign in to work to resume this overdue scan. No scan was started.',
  ],
  [
    'the profile stands for somebody else',
    { identity: async () => ({ identity: '2:bob', scope: 'ada' }) },
    'review-required',
    'This profile now identifies a different AWS account or principal. Review and recreate the schedule.',
  ],
  [
    'somebody else signs in meanwhile',
    { identity: async () => ({ identity: '1:ada', scope: 'bob' }) },
    undefined,
    undefined,
  ],
  [
    'AWS cannot be asked',
    { identity: () => Promise.reject(new Error('No way to AWS.')) },
    'failed',
    'No way to AWS.',
  ],
  [
    'the bucket is being scanned',
    { start: () => Promise.reject(new Error('alreadyRunning')) },
    'already-running',
    'Another scan is running; this schedule will retry shortly.',
  ],
  [
    'the keys have expired',
    { start: () => Promise.reject(codedError('ExpiredToken', 'Too old.')) },
    'waiting-auth',
    'Too old.',
  ],
])('stays due while %s, and says so once', async (_, changed, lastStatus, lastError) => {
  const left = await look(due, changed);
  expect([left.lastStatus, left.lastError, left.nextRunAt, left.enabled]).toEqual([
    lastStatus,
    lastError,
    due.nextRunAt,
    true,
  ]);
  // The second look comes to the same result, so it brings no news and `audited` keeps a single
  // entry.
  expect(await look(left, changed)).toEqual(left);
  expect(audited).toEqual(lastStatus ? [lastStatus] : []);
  // Rows that let `start` fail bring their own, so this one stays uncalled in every row.
  expect(deps.start).not.toHaveBeenCalled();
});

test('a pause while AWS is asked who that is counts', async () => {
  const paused = { ...due, enabled: false };
  const identity: ScanSchedulerDeps['identity'] = async () => {
    // The stored schedule no longer matches the one the visit began with, so `update` refuses the
    // change that has to come before a start.
    schedules = { id: paused };
    return { identity: '1:ada', scope: 'ada' };
  };
  expect(await look(due, { identity })).toEqual(paused);
  expect(deps.start).not.toHaveBeenCalled();
});

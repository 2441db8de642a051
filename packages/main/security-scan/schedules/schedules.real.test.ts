/*
 * Runs schedules through the request handlers, the scheduler and real scans against a test AWS.
 * Time is moved by hand: a schedule is made due, a minute passes, and the stored schedule is
 * watched until it shows the expected status. A scan takes two such minutes, one to start it and
 * another, after it has ended, to take in its result.
 */
import { PutBucketAclCommand } from '@aws-sdk/client-s3';
import type { ScheduledScan } from '@corvane/bridge/security-scan/schedules.ts';
import { beforeEach, expect, test, vi } from 'vitest';
import { startAwsForTests } from '../../../../test/support/awsForTests.ts';
import { temporaryFolder } from '../../../../test/support/temporaryFolder.ts';
import { TestSecurityScan } from '../testSecurityScan.ts';

const aws = await startAwsForTests({ bucket: { Bucket: 'photos' } });
const wanted = { bucket: 'photos', region: 'us-east-1', cadenceHours: 12 };
let scanner: TestSecurityScan;

beforeEach(() => {
  // Date and setTimeout stay real, as due times are compared with the clock and requests need
  // their timeouts.
  vi.useFakeTimers({ toFake: ['setInterval'] });
  scanner = new TestSecurityScan(temporaryFolder(), aws.credentials);
  // Vitest runs a function returned from beforeEach after the test.
  return () => {
    vi.useRealTimers();
    scanner.db.close();
    scanner[Symbol.dispose]();
  };
});

const schedule = async (more: object = {}) => await scanner.api.zavuScansSchedule({ ...wanted, ...more });
/**
 * The first entry is enough, since no test here keeps more than one schedule.
 */
const current = () => Object.values(scanner.workbench.scheduledScans.read())[0]!;

/** Lets a minute pass, until that has changed the schedule as expected. */
const afterAMinute = async (expected: Partial<ScheduledScan>) => {
  vi.advanceTimersByTime(60_000);
  await vi.waitFor(() => expect(current()).toMatchObject(expected), { timeout: 20_000 });
};
const makeDue = () => {
  const { scheduledScans } = scanner.workbench;
  // Written straight to the store, because scheduling again with the same cadence would keep the
  // later time. The entry found replaces the whole store.
  const [[id, before]] = Object.entries(scheduledScans.read()) as [[string, ScheduledScan]];
  scheduledScans.write({ [id]: { ...before, nextRunAt: new Date().toISOString() } });
};
/**
 * Waits for the scan itself; its schedule says "started" until another minute passes.
 */
const scanned = () =>
  vi.waitFor(
    async () => expect(await scanner.api.piiIsScanRunning(wanted)).toMatchObject({ running: false }),
    { timeout: 20_000 },
  );

test('a bucket is scanned for who has scheduled that, who hears what has become public since', async () => {
  expect(await schedule()).toMatchObject({
    success: true,
    schedule: { ...wanted, enabled: true, profile: 'work' },
  });
  makeDue();
  await afterAMinute({ lastStatus: 'started' });
  await scanned();
  await afterAMinute({ lastStatus: 'success', newlyPublicCount: 0 });

  await aws.client().send(new PutBucketAclCommand({ Bucket: 'photos', ACL: 'public-read' }));
  makeDue();
  // The schedule is already due, so the next minute finds nobody to run it for, and it waits
  // instead of being dropped.
  scanner.signOut();
  await afterAMinute({ lastStatus: 'waiting-auth' });
  expect(await scanner.work.listOwned()).toEqual([
    { owner: { endpoint: 'aws', profileName: 'work' }, kind: 'scheduledScans', count: 1 },
  ]);
  // Signed in again, but to an endpoint of one's own: the schedule goes on waiting and no request
  // may arrive.
  scanner.signIn(aws.credentials, aws.endpoint);
  aws.reset();
  await afterAMinute({ lastStatus: 'waiting-auth' });
  expect(aws.requests()).toEqual([]);
  // No second makeDue is needed, as the waiting schedule is still due.
  scanner.signIn(aws.credentials);
  await afterAMinute({ lastStatus: 'started' });
  expect(await scanner.work.listOwned()).toEqual([]);
  await scanned();
  await afterAMinute({
    lastStatus: 'success',
    newlyPublicCount: 1,
    publicDiffSample: ['[bucket] Public bucket ACL grant'],
  });
  // The newest stand first. Read from below: the schedule is made, the first scan starts and
  // succeeds, signing out blocks the next, which then starts and succeeds. The second minute of
  // waiting adds no entry of its own.
  expect(scanner.workbench.audit.list().map(({ operation, status }) => [operation, status])).toEqual([
    ['Scheduled security scan', 'success'],
    ['Scheduled security scan', 'success'],
    ['Scheduled security scan', 'blocked'],
    ['Scheduled security scan', 'success'],
    ['Scheduled security scan', 'success'],
    ['Schedule security scan', 'success'],
  ]);
});

test('a schedule is changed and paused by its profile, and keeps its time', async () => {
  const made = await schedule();
  const { nextRunAt } = current();
  await schedule();
  expect(current().nextRunAt).toBe(nextRunAt);
  // From 12 hours to 1 the next run is reckoned anew from now, and so comes earlier than the one
  // kept before.
  await schedule({ cadenceHours: 1 });
  expect(Date.parse(current().nextRunAt)).toBeLessThan(Date.parse(nextRunAt));
  // The request carries the 12 hours of wanted, yet the answer says 1: pausing leaves the stored
  // cadence alone.
  expect(await schedule({ enabled: false })).toMatchObject({ schedule: { enabled: false, cadenceHours: 1 } });
  expect(await schedule({ bucket: 'other', enabled: false })).toMatchObject({
    error: 'No schedule exists for this profile and bucket.',
  });
  expect(await scanner.api.zavuScansList()).toEqual({ success: true, schedules: [current()] });
  expect(current().revision).not.toBe('schedule' in made && made.schedule.revision);
  // Another profile does not see the schedule, though it is still stored.
  scanner.session.currentProfileName = 'home';
  expect(await scanner.api.zavuScansList()).toEqual({ success: true, schedules: [] });
});

test.each([
  [{ bucket: 'My Bucket' }, /^Enter a valid S3 bucket name/],
  [{ bucket: '10.0.0.1' }, 'S3 bucket names cannot use IP-address format'],
  [{ bucket: 'photos--x-s3' }, 'This bucket name uses an AWS-reserved prefix or suffix'],
  [{ region: 'here' }, 'Enter a valid AWS region'],
  [{ cadenceHours: 0 }, 'Cadence must be a whole number between 1 hour and 30 days'],
  [{ cadenceHours: '5' }, 'Cadence must be a whole number between 1 hour and 30 days'],
])('refuses a schedule with %j', async (more, error) => {
  // The cases alter one field of a valid request each, so the message shows which check refused
  // it.
  expect(await schedule(more)).toMatchObject({ success: false, error: expect.stringMatching(error) });
});

test('the keys for a server of one’s own never reach AWS', async () => {
  scanner.signIn(aws.credentials, aws.endpoint);
  expect(await schedule()).toEqual({
    success: false,
    error: 'Sign in to AWS before scheduling a scan.',
    code: 'UNSUPPORTED_ENDPOINT',
  });
  // The refusal comes from the sign-in's endpoint, before an identity is asked for.
  expect(aws.requests()).toEqual([]);
});

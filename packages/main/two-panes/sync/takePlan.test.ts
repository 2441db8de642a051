/*
 * Checks when a stored plan is handed out for running and when it is refused. The helper `store`
 * puts one valid plan into a fresh store and returns a `take` that asks for it with a valid
 * request. Each test changes just the part of the plan, the request or the sign-in that it is
 * about.
 */
import type { SyncMode } from '@corvane/bridge/two-panes/localSync.ts';
import { afterEach, expect, it, vi } from 'vitest';
import { LockedPlans, type LockedSyncPlan } from '../lockedSyncPlans.ts';
import { takePlan } from './takePlan.ts';

const owner = { identity: 'ada', endpoint: 'aws', profileName: 'work' };
const folder = { kind: 'local', path: '/photos' } as const;
const bucket = { kind: 's3', bucket: 'photos', prefix: '' } as const;
const copy = { type: 'copy', relativePath: 'a', reason: 'source-only', size: 1 } as const;

afterEach(() => vi.useRealTimers());

function store(changes: Partial<LockedSyncPlan> = {}) {
  const plans = new LockedPlans<LockedSyncPlan>();
  const createdAt = Date.now();
  const common = {
    id: 'plan',
    owner,
    createdAt,
    safeToApply: true,
    source: folder,
    target: bucket,
    rows: [],
    parts: [],
  };
  // The changes are spread last, so that they win over the valid defaults.
  plans.add({ ...common, update: [], mirror: [copy], ...changes });
  const take = (request: object = {}, signedIn = owner) => {
    const whole = { planId: 'plan', mode: 'mirror' as SyncMode, confirm: true, ...request };
    return takePlan(plans, whole, { currentOwner: () => signedIn });
  };
  return { plans, take };
}

it('hands a plan out once', () => {
  const { take } = store();
  expect(take()).toMatchObject({ isUpload: true, folder, bucket, actions: [copy] });
  expect(() => take()).toThrow('Sync plan expired; compare again');
});

it.each([
  [{ confirm: 'yes' }, 'Explicit confirmation is required'],
  [{ planId: 'other' }, 'Sync plan expired; compare again'],
  [{ mode: 'merge' }, 'Unknown sync mode'],
])('keeps the plan after a request that is not in order: %j', (request, message) => {
  const { take } = store();
  expect(() => take(request)).toThrow(message);
  // The plan can still be taken, so a request that is not in order must be refused before the plan
  // is removed.
  expect(take().id).toBe('plan');
});

it('refuses what is incomplete, too old, of another sign-in, or not between a folder and a bucket', () => {
  expect(() => store({ safeToApply: false }).take()).toThrow('An incomplete inventory cannot be applied');
  expect(() => store({ target: folder }).take()).toThrow('only accepts one local and one S3 location');
  expect(() => store().take({}, { ...owner, identity: 'bob' })).toThrow('Somebody else has signed in');
  vi.useFakeTimers();
  // Made after the clock is faked, so that the plan's age is measured on that clock alone.
  const { take } = store();
  // A plan is still valid at exactly 900,000 ms; 900,001 is the first age that is too old.
  vi.advanceTimersByTime(15 * 60_000 + 1);
  expect(() => take()).toThrow('Sync plan expired; compare again');
});

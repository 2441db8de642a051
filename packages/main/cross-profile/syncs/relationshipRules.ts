/*
 * Turns what the user has entered for a sync into a relationship that can be stored, or refuses it
 * with a reason. Both sides are normalized before they are checked, and numbers are brought into
 * their ranges rather than refused. A preview shares the treatment of places and limits but skips
 * the checks for a name, an account and overlapping folders. A separate check holds one
 * relationship against the others, relying on the time of the next run to tell which of them have
 * a schedule at work.
 */
import type {
  CrossProfileSyncDeletePolicy,
  CrossProfileSyncInput,
  CrossProfileSyncRelationship,
} from '@corvane/bridge/cross-profile/syncRelationship.ts';
import type { CrossProfileLocation } from '@corvane/bridge/cross-profile/transferJob.ts';
import { isFilled, numberWithin, requireInput } from '../../requests/inputs.ts';
import { doOverlap, normalizeLocation } from './syncLocation.ts';

/**
 * Each takes the number that was entered and the one to use in its place when there is none.
 * Percentages are not rounded, so 55.5 stays as it is.
 */
const limits = {
  maxDeletesPerRun: numberWithin(1, 100_000, Math.floor),
  maxDeletePercentage: numberWithin(0.1, 100),
  maxObjectsPerRun: numberWithin(1000, 2_000_000, Math.floor),
  scheduleMinutes: numberWithin(15, 10_080, Math.floor),
};

const usualPolicy: CrossProfileSyncDeletePolicy = {
  enabled: false,
  maxDeletesPerRun: 1000,
  maxDeletePercentage: 20,
};

const usualObjectsPerRun = 250_000;

/**
 * The relationship that the user has filled in, as it is to be stored. What is left out stays as it was stored before, or is as
 * usual. Fails with what is wrong with it.
 */
export function buildRelationship(
  input: CrossProfileSyncInput,
  stored: CrossProfileSyncRelationship | undefined,
  now = new Date(),
): CrossProfileSyncRelationship {
  // The closing slash has to be there before the prefixes are compared: ab/ starts with a, but not
  // with a/.
  const source = normalizeLocation(input.source);
  const destination = normalizeLocation(input.destination);
  requireInput(source.accountId && destination.accountId, 'Select both source and destination profiles.');
  requireInput(isFilled(input.name), 'A sync relationship name is required.');
  requireInput(
    (input.strategy as string) !== 'managed',
    'Persistent sync supports auto, direct, or relay transfers. S3 Batch Operations requires a separate reviewed manifest job.',
  );
  // Under two accounts the same bucket name may mean two different storages, so only sides of one
  // account are compared.
  requireInput(
    source.accountId !== destination.accountId || !doOverlap(source, destination),
    'Source and destination prefixes in the same bucket must not overlap.',
  );
  // Unlike the fields below, the mode comes from the input alone. Anything but mirror is an
  // update.
  const mode = input.mode === 'mirror' ? 'mirror' : 'update';
  const enabled = input.enabled ?? stored?.enabled ?? false;
  const minutes = input.scheduleMinutes ?? stored?.scheduleMinutes;
  // Undefined means that there is no schedule. It must not reach the limit, which would make 60
  // minutes of it.
  const scheduleMinutes = minutes === undefined ? undefined : limits.scheduleMinutes(minutes, 60);
  // The next run is counted from this save: 60 minutes saved at 10:00 give 11:00. What the last
  // run has left is carried over, or an edit would wipe it out.
  return {
    id: stored?.id ?? `sync_${crypto.randomUUID()}`,
    name: input.name.trim().slice(0, 120),
    source,
    destination,
    mode,
    strategy: input.strategy ?? stored?.strategy ?? 'auto',
    comparisonMode: (input.comparisonMode ?? stored?.comparisonMode) === 'verified' ? 'verified' : 'fast',
    transferOptions: input.transferOptions ?? stored?.transferOptions ?? {},
    enabled,
    scheduleMinutes,
    nextRunAt: enabled && scheduleMinutes ? minutesAfter(now, scheduleMinutes) : undefined,
    deletePolicy: policyFor(mode, input.deletePolicy, stored?.deletePolicy),
    maxObjectsPerRun: limits.maxObjectsPerRun(
      input.maxObjectsPerRun,
      stored?.maxObjectsPerRun ?? usualObjectsPerRun,
    ),
    createdAt: stored?.createdAt ?? now.toISOString(),
    updatedAt: now.toISOString(),
    lastRunAt: stored?.lastRunAt,
    lastRunStatus: stored?.lastRunStatus,
    lastRunId: stored?.lastRunId,
    lastError: stored?.lastError,
  };
}

/**
 * Fails where schedules lead both ways between two places and one of them deletes: what is new on its destination would be lost
 * before it is copied.
 */
export function refuseCircle(
  relationship: CrossProfileSyncRelationship,
  others: readonly CrossProfileSyncRelationship[],
): void {
  const { source, destination, deletePolicy } = relationship;
  // For a relationship from a/ to b/ this finds one from b/ to a/, but not a second one from a/ to
  // b/. It is enough that either of the two deletes.
  const back = others.find(
    (other) =>
      other.nextRunAt &&
      (deletePolicy.enabled || other.deletePolicy.enabled) &&
      doShare(source, other.destination) &&
      doShare(destination, other.source),
  );
  // The message is put together before the check is made, so there may be no other relationship
  // yet to take a name from.
  requireInput(
    !relationship.nextRunAt || !back,
    `“${back?.name}” runs the other way by a schedule. One of the two would delete what is new before the other copies it: let only one run by a schedule, or none delete.`,
  );
}

function doShare(one: CrossProfileLocation, other: CrossProfileLocation): boolean {
  return one.accountId === other.accountId && doOverlap(one, other);
}

/** What is only to be previewed: it need not be complete, is not stored and never runs. */
export function normalizePreviewProfile(input: CrossProfileSyncInput): CrossProfileSyncRelationship {
  const { id = 'preview', name = 'Preview', mode = 'update', strategy = 'auto' } = input;
  const now = new Date().toISOString();
  return {
    id,
    name,
    source: normalizeLocation(input.source),
    destination: normalizeLocation(input.destination),
    mode,
    strategy,
    comparisonMode: input.comparisonMode ?? 'fast',
    transferOptions: input.transferOptions ?? {},
    enabled: false,
    deletePolicy: policyFor(mode, input.deletePolicy),
    maxObjectsPerRun: limits.maxObjectsPerRun(input.maxObjectsPerRun, usualObjectsPerRun),
    createdAt: now,
    updatedAt: now,
  };
}

/**
 * The scheduler counts on from the time of its look with this, too.
 */
export function minutesAfter(now: Date, minutes: number): string {
  return new Date(now.getTime() + minutes * 60_000).toISOString();
}

function policyFor(
  mode: CrossProfileSyncRelationship['mode'],
  input: CrossProfileSyncInput['deletePolicy'],
  stored = usualPolicy,
): CrossProfileSyncDeletePolicy {
  // Only a mirror may delete. Saving as an update stores the permission as withdrawn, so going
  // back to a mirror does not bring it back by itself.
  return {
    enabled: mode === 'mirror' && (input?.enabled ?? stored.enabled) === true,
    maxDeletesPerRun: limits.maxDeletesPerRun(input?.maxDeletesPerRun, stored.maxDeletesPerRun),
    maxDeletePercentage: limits.maxDeletePercentage(input?.maxDeletePercentage, stored.maxDeletePercentage),
  };
}

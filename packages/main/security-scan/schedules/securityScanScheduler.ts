import type { PublicRunComparison } from '@corvane/bridge/security-scan/findings.ts';
import type { PiiScan, PiiScanRecord } from '@corvane/bridge/security-scan/scans.ts';
import { longestCadence, type ScheduledScan } from '@corvane/bridge/security-scan/schedules.ts';
import { areSameSettings } from '../../bucket-settings/index.ts';
import { hasCode, isExpiredSignIn } from '../../errors/awsErrors.ts';
import { messageOf } from '../../errors/messageOf.ts';

/** By their ids. */
export type Schedules = Record<string, ScheduledScan>;

export interface ScanSchedulerDeps {
  read(): Schedules;
  write(schedules: Schedules): void;
  /** Who is signed in, and whether at AWS. Only the same sign-in has the same `scope`. */
  session(): { profile: string; ready: boolean; scope: string | undefined };
  /** Asks AWS whom it takes that for. */
  identity(region: string): Promise<{ identity: string; scope: string }>;
  /** Answers the scan's id. Fails with "alreadyRunning" while the bucket is being scanned. */
  start(schedule: ScheduledScan): Promise<string>;
  scan(runId: string): PiiScan | undefined;
  compare(currentRunId: string, previousRunId: string): PublicRunComparison;
  audit(schedule: ScheduledScan): void;
}

/** A schedule that is being looked at. */
interface Visit {
  readonly schedule: ScheduledScan;
  /** False when the user has changed it meanwhile, which counts. */
  change(changes: Partial<ScheduledScan>): boolean;
}

/** What tells schedules apart. */
export function securityScanKey(profile: string, identity: string, region: string, bucket: string): string {
  return JSON.stringify([profile, identity, region, bucket]);
}

/** Whether a number of hours can lie between two scans. */
export function isCadence(hours: unknown): hours is number {
  return Number.isInteger(hours) && (hours as number) >= 1 && (hours as number) <= longestCadence;
}

export function hoursFromNow(hours: number): string {
  return new Date(Date.now() + hours * 3_600_000).toISOString();
}

/**
 * Starts the scans that are due, for those alone who have scheduled them, and notes how they end and what has become public
 * since the one before.
 */
export class SecurityScanScheduler {
  readonly #deps: ScanSchedulerDeps;
  #isTicking = false;

  constructor(deps: ScanSchedulerDeps) {
    this.#deps = deps;
  }

  /** Looks at every schedule once, unless it is just doing so. */
  async tick(): Promise<void> {
    if (this.#isTicking) return;
    this.#isTicking = true;
    try {
      for (const [id, schedule] of Object.entries(this.#deps.read())) await this.#visit(id, schedule);
    } finally {
      this.#isTicking = false;
    }
  }

  /** Replaces a schedule, unless it is not any more as it was `before`. */
  update(id: string, before: ScheduledScan, after: ScheduledScan): boolean {
    const { read, write, audit } = this.#deps;
    const schedules = read();
    if (!areSameSettings(schedules[id], before)) return false;
    if (areSameSettings(before, after)) return true;
    write({ ...schedules, [id]: after });
    const isNews = (['lastStatus', 'lastError', 'lastRunId'] as const).some(
      (field) => before[field] !== after[field],
    );
    if (isNews) audit(after);
    return true;
  }

  async #visit(id: string, stored: ScheduledScan): Promise<void> {
    let schedule = stored;
    const visit: Visit = {
      get schedule() {
        return schedule;
      },
      change: (changes) => {
        const after = { ...schedule, ...changes };
        if (!this.update(id, schedule, after)) return false;
        schedule = after;
        return true;
      },
    };
    try {
      if (!schedule.profile || !schedule.identity) {
        const reason =
          'Legacy schedule has no verified profile. Sign in to its intended AWS profile and schedule this bucket again.';
        if (schedule.enabled) visit.change(disabled(reason));
      } else if (this.#hasEnded(visit) && schedule.enabled) {
        await this.#startIfDue(visit);
      }
    } catch (error) {
      const otherwise =
        'Could not run scheduled scan. Retry after checking authentication and network access.';
      visit.change(failed(error, otherwise));
    }
  }

  /** Notes how the last scan has ended. False while it runs, and when the next one is to wait for another look. */
  #hasEnded({ schedule, change }: Visit): boolean {
    const { lastRunId, lastStatus, lastSuccessfulRunId: previous } = schedule;
    if (!lastRunId || lastStatus !== 'started') return true;
    const { scan, compare } = this.#deps;
    const run = scan(lastRunId);
    if (run?.status === 'running') return false;
    if (run?.status === 'success') {
      // The user may have cleared the history meanwhile: then there is nothing to compare it with.
      const comparisonRunId = previous && scan(previous) ? previous : undefined;
      const { newlyPublic, resolvedPublic, sampleKeys } = comparisonRunId
        ? compare(lastRunId, comparisonRunId)
        : { newlyPublic: 0, resolvedPublic: 0, sampleKeys: [] };
      return change({
        lastStatus: 'success',
        lastError: undefined,
        lastSuccessfulRunId: lastRunId,
        comparisonRunId,
        newlyPublicCount: newlyPublic,
        resolvedPublicCount: resolvedPublic,
        publicDiffSample: sampleKeys,
      });
    }
    const end = run
      ? failed(errorOf(run), `Scan ${run.status}`)
      : ({
          lastStatus: 'failed',
          lastError: 'The scheduled scan record is missing. Reconfigure the schedule to run a new check.',
        } as const);
    // It goes on as soon as its owner is back.
    change({ ...end, ...(end.lastStatus === 'waiting-auth' && { nextRunAt: hoursFromNow(0) }) });
    return false;
  }

  async #startIfDue({ schedule, change }: Visit): Promise<void> {
    const { session, identity: askIdentity, start } = this.#deps;
    const { cadenceHours, nextRunAt, profile, region } = schedule;
    const dueAt = Date.parse(nextRunAt);
    if (!isCadence(cadenceHours) || Number.isNaN(dueAt)) {
      change(disabled('Saved schedule timing is invalid. Review and recreate the schedule.'));
      return;
    }
    if (dueAt > Date.now()) return;
    const current = session();
    if (!current.ready || current.profile !== profile) {
      const lastError = `Sign in to ${profile} to resume this overdue scan. No scan was started.`;
      change({ lastStatus: 'waiting-auth', lastError });
      return;
    }
    const { identity, scope } = await askIdentity(region);
    if (scope !== session().scope) return;
    if (identity !== schedule.identity) {
      const lastError =
        'This profile now identifies a different AWS account or principal. Review and recreate the schedule.';
      change({ lastStatus: 'review-required', lastError });
      return;
    }
    // First of all: a scan whose start cannot be noted, as on a full disk, must not begin again with each look.
    if (!change({ lastRunAt: hoursFromNow(0), nextRunAt: hoursFromNow(cadenceHours) })) return;
    try {
      const lastRunId = await start(schedule);
      change({ lastStatus: 'started', lastError: undefined, lastRunId });
    } catch (error) {
      const isBusy = messageOf(error) === 'alreadyRunning';
      const reason = isBusy
        ? ({
            lastStatus: 'already-running',
            lastError: 'Another scan is running; this schedule will retry shortly.',
          } as const)
        : failed(error, 'Failed to start scan');
      change({ ...reason, lastRunId: undefined, nextRunAt });
    }
  }
}

const disabled = (lastError: string) =>
  ({ enabled: false, lastStatus: 'review-required', lastError }) as const;

/** What a schedule tells of a failure. Only its code says whether the sign-in has ended: a refusal may name one as well. */
function failed(error: unknown, otherwise: string) {
  const hasSignInEnded = isExpiredSignIn(error) || hasCode(error, 'NotLoggedIn', 'ConnectionChanged');
  return {
    lastStatus: hasSignInEnded ? 'waiting-auth' : 'failed',
    lastError: messageOf(error) || otherwise,
  } as const;
}

function errorOf({ error = '', optionsJson = '{}' }: PiiScan): Error {
  const { errorCode: code } = JSON.parse(optionsJson) as PiiScanRecord;
  return Object.assign(new Error(error), { code });
}

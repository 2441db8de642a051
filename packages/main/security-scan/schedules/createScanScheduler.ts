/*
 * Ties the generic scheduler to sign-in, scans, database and audit log. The scheduler asks through
 * these functions who is signed in, starts scans and compares their results, and hands back each
 * schedule it wants noted. Due schedules that wait for a sign-in are also offered to the
 * background work as owned by their profile.
 */
import type { ScheduledScan } from '@corvane/bridge/security-scan/schedules.ts';
import type { AuditEntry } from '@corvane/bridge/workbench/audit.ts';
import type { BackgroundWork, OwnedWork, SessionOperationBarrier } from '../../connections/index.ts';
import { activeProfile } from '../../workbench/index.ts';
import type { PiiScannerDb } from '../database/piiScannerDb.ts';
import type { PiiScans } from '../scan/piiScans.ts';
import type { ScheduleServices } from './changeSchedule.ts';
import { identifyPrincipal } from './identifyPrincipal.ts';
import { type Schedules, SecurityScanScheduler } from './securityScanScheduler.ts';

export interface SchedulerServices extends ScheduleServices {
  db: PiiScannerDb;
  /** Nothing begins while somebody signs out or the program ends. */
  barrier: Pick<SessionOperationBarrier, 'run'>;
  work: Pick<BackgroundWork, 'register' | 'tellOwnedChanged'>;
}

/** Two scans tell what has become public only if neither has left anything out. */
const options = { checkObjectAcls: true, requireCompleteScan: true };

export function createScanScheduler(services: SchedulerServices, scans: PiiScans): SecurityScanScheduler {
  const { identity, workbench, barrier, db, work } = services;
  work.register({ name: 'scheduled scans', listOwned: () => listWaiting(workbench.scheduledScans.read()) });
  return new SecurityScanScheduler({
    ...workbench.scheduledScans,
    session() {
      // Asked anew at each call, so a change of user is seen. Signed out, or on a server other
      // than AWS, the session is not ready.
      const owner = identity.currentOwner();
      return {
        profile: activeProfile(workbench),
        ready: owner?.endpoint === 'aws',
        scope: owner?.identity,
      };
    },
    identity: (region) => identifyPrincipal(services, region),
    // The remaining options are left to readScanOptions, so a scheduled scan covers at most 5000
    // objects; with requireCompleteScan a larger bucket fails instead of being cut short.
    start: ({ bucket, region }) => barrier.run(() => scans.start({ bucket, region, options })),
    scan: (runId) => scans.getTrackedPiiScan(runId),
    compare: (...runIds) => db.comparePublicRuns(...runIds),
    audit(schedule) {
      workbench.audit.append(entryOf(schedule));
      // Told after each noted change, since a schedule may have begun or ceased to wait for its
      // owner.
      work.tellOwnedChanged();
    },
  });
}

/**
 * The name that activeProfile gives when there is no profile name. It is turned back into null
 * below, and schedules without a profile are counted with it.
 */
const unnamed = activeProfile({ getProfileName: () => null });

/** What is due, and begins once its owner is signed in. */
function listWaiting(schedules: Schedules): OwnedWork[] {
  return Object.values(schedules)
    .filter(({ enabled, lastStatus }) => enabled && lastStatus === 'waiting-auth')
    .map(({ profile = unnamed }) => ({
      owner: { endpoint: 'aws', profileName: profile === unnamed ? null : profile },
      kind: 'scheduledScans',
      count: 1,
    }));
}

function entryOf(schedule: ScheduledScan): Omit<AuditEntry, 'id' | 'timestamp'> {
  const { profile = 'unbound schedule', bucket, lastStatus, lastError, lastRunId } = schedule;
  // A status that is neither of these nor "failed", such as "waiting-auth", is noted as blocked:
  // the scan did not go wrong, it could not begin.
  const isWell = lastStatus === 'success' || lastStatus === 'started';
  return {
    profile,
    operation: 'Scheduled security scan',
    resource: bucket,
    status: isWell ? 'success' : lastStatus === 'failed' ? 'failed' : 'blocked',
    detail: lastError ?? lastRunId ?? lastStatus,
  };
}

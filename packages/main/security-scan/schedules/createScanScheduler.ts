import type { ScheduledScan } from '@corvane/bridge/security-scan/schedules.ts';
import type { SessionOperationBarrier } from '../../connections/index.ts';
import { type AuditEntry, activeProfile } from '../../workbench/index.ts';
import type { PiiScannerDb } from '../database/piiScannerDb.ts';
import type { PiiScans } from '../scan/piiScans.ts';
import type { ScheduleServices } from './changeSchedule.ts';
import { identifyPrincipal } from './identifyPrincipal.ts';
import { SecurityScanScheduler } from './securityScanScheduler.ts';

export interface SchedulerServices extends ScheduleServices {
  db: PiiScannerDb;
  /** Nothing begins while somebody signs out or the program ends. */
  barrier: Pick<SessionOperationBarrier, 'run'>;
}

/** Whatever is public makes the scan worth it, so a scheduled one must not leave anything out. */
const options = { checkObjectAcls: true, requireCompleteScan: true };

export function createScanScheduler(services: SchedulerServices, scans: PiiScans): SecurityScanScheduler {
  const { identity, workbench, barrier, db } = services;
  return new SecurityScanScheduler({
    ...workbench.scheduledScans,
    session() {
      const owner = identity.currentOwner();
      return {
        profile: activeProfile(workbench),
        ready: owner?.endpoint === 'aws',
        scope: owner?.identity,
      };
    },
    identity: (region) => identifyPrincipal(services, region),
    start: ({ bucket, region }) => barrier.run(() => scans.start({ bucket, region, options })),
    scan: (runId) => scans.getTrackedPiiScan(runId),
    compare: (...runIds) => db.comparePublicRuns(...runIds),
    audit: (schedule) => workbench.audit.append(entryOf(schedule)),
  });
}

function entryOf(schedule: ScheduledScan): Omit<AuditEntry, 'id' | 'timestamp'> {
  const { profile = 'unbound schedule', bucket, lastStatus, lastError, lastRunId } = schedule;
  const isWell = lastStatus === 'success' || lastStatus === 'started';
  return {
    profile,
    operation: 'Scheduled security scan',
    resource: bucket,
    status: isWell ? 'success' : lastStatus === 'failed' ? 'failed' : 'blocked',
    detail: lastError ?? lastRunId ?? lastStatus,
  };
}

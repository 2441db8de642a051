/*
 * Joins the scans, their scheduler and the database of findings, and registers the handlers
 * through which the window reaches them. One `PiiScans` object is shared by the handlers, the
 * scheduler and the work registry. Most handlers check their input and do their work in a callback
 * given to `answer`, along with a text for failure. Listing and clearing scans, and changing a
 * finding, are tied to the server that is signed in when the request comes.
 */
import { securityScanRequests } from '@corvane/bridge/security-scan/requests.ts';
import type { RequestRegistry } from '@corvane/shell';
import { holdClient } from '../connections/index.ts';
import { answer, refuse } from '../requests/answer.ts';
import { registerHandlers } from '../requests/bridge.ts';
import { isFilled, numberWithin, requireInput } from '../requests/inputs.ts';
import { logged } from '../requests/loggedHandlers.ts';
import { fixExposure } from './fixes/fixExposure.ts';
import { PiiScans, type ScanServices } from './scan/piiScans.ts';
import { createScanScheduler, type SchedulerServices } from './schedules/createScanScheduler.ts';
import { scheduleHandlers } from './schedules/scheduleHandlers.ts';
import { signedInOwner } from './signedInOwner.ts';

interface SecurityScanServices extends ScanServices, SchedulerServices {
  clients: ScanServices['clients'];
}

/** How often it is looked whether a scheduled scan is due, in milliseconds. */
const lookInterval = 60_000;

const scanCount = numberWithin(1, 1000, Math.trunc);

/** Answers the window's requests to look for secrets, personal data and public access in buckets. */
export function registerSecurityScan(requests: RequestRegistry, services: SecurityScanServices): void {
  const { db, identity, work } = services;
  const scans = new PiiScans(services);
  work.register(scans);
  const scheduler = createScanScheduler(services, scans);
  // A failed look is only logged. Without the catch it would be an unhandled rejection; the timer
  // looks again in any case.
  const look = () => scheduler.tick().catch((error) => console.error('[scheduled scans]', error));
  // Without `unref`, this timer alone would keep the process from ending.
  setInterval(look, lookInterval).unref();
  // The first look comes at once, not after a minute.
  void look();
  /** Another server may have a bucket of the same name. */
  const currentServer = () => signedInOwner(identity).endpoint;
  // Gives a finding only if it belongs to the current server. An empty id and an unknown one get
  // the same answer, and the server is asked for anew at each call, as the user may have signed in
  // elsewhere since.
  const findHere = (id: unknown) => {
    const finding = isFilled(id) ? db.getFinding(id) : undefined;
    requireInput(finding, 'Finding not found');
    requireInput(
      finding.server === currentServer(),
      'This was found on another server. Sign in there to deal with it.',
    );
    return finding;
  };

  const handlers = logged<typeof securityScanRequests>({
    ...scheduleHandlers(services),

    piiStartScan: (request) =>
      answer('Failed to start scan', () => {
        requireInput([request.bucket, request.region].every(isFilled), 'bucket and region are required');
        return { runId: scans.start(request) };
      }),

    // Having nothing to cancel is answered as a refusal, not thrown as an error.
    piiCancelScan: ({ bucket }) => (scans.cancel(bucket) ? { success: true } : refuse('notRunning')),

    piiIsScanRunning: ({ bucket }) => ({ success: true, running: scans.isRunning(bucket) }),

    piiListScans: ({ bucket, limit }) =>
      answer('Failed to list scans', () => {
        requireInput(isFilled(bucket), 'bucket is required');
        return { scans: scans.list(currentServer(), bucket, scanCount(limit, 25)) };
      }),

    piiListFindings: (query) =>
      answer('Failed to list findings', () => {
        requireInput(isFilled(query.runId), 'runId is required');
        return db.listFindings(query);
      }),

    piiGetFindingCounts: ({ runId }) =>
      answer('Failed to count findings', () => {
        requireInput(isFilled(runId), 'runId is required');
        return { counts: db.getFindingCounts(runId) };
      }),

    piiDismissFinding: ({ findingId }) =>
      answer('Failed to dismiss', () => {
        // `findHere` throws before anything is written, so a finding from another server keeps its
        // status.
        db.setFindingStatus(findHere(findingId).id, 'dismissed');
        return {};
      }),

    piiRemediateFinding: ({ findingId, seen }) =>
      answer('Remediation failed', async () => {
        const finding = findHere(findingId);
        const action = await fixExposure(finding.category, { client: holdClient(services), finding, seen });
        // Reached only when the fix has not thrown, so a failed one leaves the status as it was.
        // An access that somebody had already closed counts as remediated, too.
        db.setFindingStatus(finding.id, 'remediated');
        return { action };
      }),

    piiClearForBucket: ({ bucket }) =>
      answer('Failed to clear', () => {
        requireInput(isFilled(bucket), 'bucket is required');
        // A running scan may still store findings, and those would arrive after the clearing.
        requireInput(
          !scans.isRunning(bucket),
          'This bucket is being scanned. Its history can be cleared once the scan has ended.',
        );
        return { removed: db.clearForBucket(currentServer(), bucket) };
      }),
  });
  registerHandlers(requests, securityScanRequests)(handlers);
}

/*
 * Connects the window's money leak requests to the code that scans, previews and applies fixes,
 * and writes reports. One registration makes a single memory tied to the sign-in and a single slot
 * for the running scan, and the handlers share both. A finished scan leaves its report in the
 * memory, from which an export is later built. A preview leaves the bucket's fingerprint there,
 * and applying a fix consults it, so a preview has to come first. Failures of scans, fixes and
 * saving are caught and returned as answers to the window.
 */
import { randomUUID } from 'node:crypto';
import { moneyLeakEvents, moneyLeakRequests } from '@corvane/bridge/money-leaks/requests.ts';
import { MAX_BUCKETS } from '@corvane/bridge/money-leaks/scanLimits.ts';
import type { RequestRegistry, Shell, ShellWindow } from '@corvane/shell';
import type { BackgroundWork, S3ClientManager, SignedIn } from '../connections/index.ts';
import { writeForOwner } from '../disk/writeForOwner.ts';
import { messageOf } from '../errors/messageOf.ts';
import { failureOf, refuse } from '../requests/answer.ts';
import { push, registerHandlers } from '../requests/bridge.ts';
import { bucketNameFault, isFilled } from '../requests/inputs.ts';
import { logged } from '../requests/loggedHandlers.ts';
import { findOwnedUploads, type KnowsHalfUploads } from '../s3/half-uploads/ownedUploads.ts';
import { validateBilledContext } from './export/billedContext.ts';
import { buildMoneyLeaksCsv } from './export/csv.ts';
import { buildMoneyLeaksMarkdown } from './export/markdown.ts';
import { applyMoneyLeakFix, fixFailure, previewMoneyLeakFix } from './fixes/lifecycleFixes.ts';
import type { MoneyLeaksDeps } from './scan/moneyLeaksDeps.ts';
import { runMoneyLeaksScan } from './scan/runMoneyLeaksScan.ts';
import { SignInMemory } from './signInMemory.ts';

/**
 * The whole object is also spread into the scan's dependencies and handed to the fix functions, so
 * a service that these need has to be part of this type.
 */
interface MoneyLeaksServices extends SignedIn, Pick<MoneyLeaksDeps, 'findLifecycleIndex'> {
  clients: S3ClientManager;
  work: Pick<BackgroundWork, 'register'> & KnowsHalfUploads;
  dialogs: Pick<Shell['dialogs'], 'showSaveDialog'>;
  getMainWindow: () => ShellWindow | null;
}

/** Answers the window's requests to look for what costs money for nothing, and to end it. */
export function registerMoneyLeaksIPCHandlers(requests: RequestRegistry, services: MoneyLeaksServices): void {
  const { clients, dialogs, work, getMainWindow } = services;
  // Built once and used by all scans. The SDK imports sit inside functions, so registering the
  // handlers does not by itself load the CloudFront and CloudTrail packages.
  const deps: MoneyLeaksDeps = {
    ...services,
    getOwnedUploads: (bucketName) => findOwnedUploads(work, bucketName),
    getCloudFront: clients.serviceClients(
      'CloudFront',
      async () => (await import('@aws-sdk/client-cloudfront')).CloudFrontClient,
    ),
    getCloudTrail: clients.serviceClients(
      'CloudTrail',
      async () => (await import('@aws-sdk/client-cloudtrail')).CloudTrailClient,
    ),
  };
  const memory = new SignInMemory(services.identity);
  // `follow` is handed over without being called, as `isReviewed` is further down. Both must
  // therefore work when detached from `memory`.
  work.register({ name: 'moneyLeaks', onIdentityChanged: memory.follow });
  // Set while a scan runs. A halt does not clear it: the slot stays taken until the scan has
  // really settled, and a new scan is refused until then.
  let running: { scanId: string; halt: AbortController } | undefined;

  /** Why a scan cannot be started; nothing when it can. */
  const refusalOf = (confirm: unknown, buckets: unknown) => {
    // Nothing but the boolean itself will do: 1 or 'true' is refused too.
    if (confirm !== true)
      return refuse(
        "Review the scan's request budget and permissions before starting",
        'CONFIRMATION_REQUIRED',
      );
    if (!services.identity.currentOwner()) return refuse('Sign in to an AWS profile first', 'NotLoggedIn');
    if (clients.getEndpointConfig())
      return refuse(
        'The Money leaks report needs AWS S3, CloudWatch and CloudFront. It is not available for S3-compatible endpoints.',
        'UnsupportedEndpoint',
      );
    if (running) return refuse('A money leaks scan is already running', 'ScanInProgress');
    // Leaving `buckets` out is allowed, and so is an empty list. Null is neither undefined nor an
    // array and is refused, as is a list with one bad name among good ones.
    const isListOfNames =
      Array.isArray(buckets) && buckets.length <= MAX_BUCKETS && !buckets.some(bucketNameFault);
    return buckets === undefined || isListOfNames
      ? undefined
      : refuse('buckets must be a list of valid bucket names', 'InvalidParameter');
  };

  const handlers = logged<typeof moneyLeakRequests>({
    // `confirm` is taken off here, so the scan gets the rest of the request without it.
    async moneyLeaksScan({ confirm, ...request }) {
      const refusal = refusalOf(confirm, request.buckets);
      if (refusal) return refusal;
      const scan = { scanId: randomUUID(), halt: new AbortController() };
      // Nothing is awaited between the check for a running scan and this line, so two requests
      // cannot both get past it. An await put in between would break that.
      running = scan;
      try {
        const report = await runMoneyLeaksScan(deps, request, {
          scanId: scan.scanId,
          halt: scan.halt.signal,
          // The window is looked up at each report of progress, since it may have been closed or
          // replaced during a long scan.
          onProgress: (progress) =>
            push(getMainWindow()?.page, moneyLeakEvents.onMoneyLeaksProgress, progress),
        });
        // A scan that throws never gets here, so it puts no report into the memory.
        memory.keepReport(report);
        return { success: true, report };
      } catch (error) {
        return refuse(messageOf(error), 'ScanFailed');
      } finally {
        // Runs after success and failure alike. Without it, one failed scan would have all later
        // ones refused as ScanInProgress.
        running = undefined;
      }
    },

    // Only gives the signal and answers at once, without waiting for the scan to end. With nothing
    // to halt it is still a success, told apart by `running`.
    moneyLeaksHaltScan() {
      if (!running) return { success: true, running: false };
      running.halt.abort();
      return { success: true, running: true, scanId: running.scanId };
    },

    async moneyLeaksPreviewFix(target) {
      try {
        const countOwn = async (bucketName: string) => (await findOwnedUploads(work, bucketName)).size;
        const preview = await previewMoneyLeakFix(services, target, countOwn);
        // Noted only once the preview has succeeded, under the bucket and the fingerprint of what
        // was shown. This is what `isReviewed` has to go by when a fix is to be applied.
        memory.noteReviewed(preview.bucketName, preview.fingerprint);
        return { success: true, preview };
      } catch (error) {
        return fixFailure(error, 's3:GetLifecycleConfiguration');
      }
    },

    async moneyLeaksApplyFix(fix) {
      try {
        // The check goes along as a function, so that the fix code can ask it about the
        // fingerprint it finds.
        return { success: true, ...(await applyMoneyLeakFix(services, fix, memory.isReviewed)) };
      } catch (error) {
        // Applying names the permission to read as well as the one to write, where a preview names
        // reading alone.
        return fixFailure(error, 's3:GetLifecycleConfiguration', 's3:PutLifecycleConfiguration');
      }
    },

    async moneyLeaksExportReport({ format, scanId, billed }) {
      if (format !== 'markdown' && format !== 'csv')
        return refuse('format must be markdown or csv', 'InvalidParameter');
      const { report } = memory;
      // A scan id is optional. When one is sent it must be that of the kept report, so a window
      // still showing an older scan cannot export a newer one under its name.
      if (!report || (isFilled(scanId) && scanId !== report.scanId))
        return refuse('Run a scan before exporting', 'NoReport');
      const isCsv = format === 'csv';
      const build = isCsv ? buildMoneyLeaksCsv : buildMoneyLeaksMarkdown;
      // Built before the dialog opens, so the file holds the report as it was when asked for, even
      // if another scan finishes while the user picks a place.
      const content = build(report, validateBilledContext(billed));
      try {
        const extension = isCsv ? 'csv' : 'md';
        const chosen = await dialogs.showSaveDialog({
          parent: getMainWindow(),
          title: 'Export money leaks report',
          defaultPath: `corvane-money-leaks-${report.generatedAt.slice(0, 10)}.${extension}`,
          filters: [{ name: isCsv ? 'CSV' : 'Markdown', extensions: [extension] }],
        });
        // Closing the dialog is no error: the answer carries `canceled` in place of a message.
        if (chosen.canceled) return { success: false, canceled: true };
        // Spreadsheets take a table for UTF-8 only with this mark.
        const text = isCsv ? `\uFEFF${content}` : content;
        await writeForOwner(chosen.path, text);
        // Counts bytes of UTF-8, not characters, and includes the three bytes of the mark in a
        // CSV.
        return { success: true, filePath: chosen.path, bytes: Buffer.byteLength(text) };
      } catch (error) {
        return failureOf(error, 'The report could not be saved');
      }
    },
  });
  registerHandlers(requests, moneyLeakRequests)(handlers);
}

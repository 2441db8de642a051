/*
 * Starts, stops and clears the scans of one bucket. Each action is a request whose success makes
 * the list of scans out of date, wrapped by useSettingChange for the interface. A started scan is
 * also followed through progress events by its run id, so that its end is told in a toast even
 * after the dialog has gone.
 */
import type { PiiScanOptions } from '@corvane/bridge/security-scan/scans.ts';
import { useSettingChange } from '../../bucket-settings/index.ts';
import { useChange } from '../../requests/index.ts';
import { askToConfirm, useToast } from '../../ui/index.ts';
import { hasEnded } from './useScanProgress.ts';
import { scansKey } from './useScans.ts';

interface NewScan {
  region: string;
  options: Partial<PiiScanOptions>;
}

/** Starts and stops scans of a bucket, and forgets them. */
export function useScanChanges(bucketName: string) {
  const bucket = bucketName;
  const touches = () => [scansKey(bucketName)];
  const start = useChange({
    request: (scan: NewScan) => api.piiStartScan({ bucket, ...scan }),
    // The code alreadyRunning gets a sentence of its own; other errors show their own text, and an
    // empty one gets the general sentence.
    reason: ({ error }) =>
      error === 'alreadyRunning' ? 'This bucket is being scanned already.' : error || 'Failed to start scan',
    touches,
    name: 'Security scan',
    // Describes the scan before it runs. maxObjects is the upper limit, not a count of what is
    // there, and the line on access rights appears only if they are to be read.
    review: ({ region, options: { maxObjects, prefix, checkObjectAcls } }) => ({
      operation: 's3-security-scan',
      region,
      resource: `s3://${bucketName}/${prefix}`,
      usage: { objectCount: maxObjects },
      details: [
        'Reads up to 1 MiB from the beginning of each text file, and the access settings of the bucket.',
        ...(checkObjectAcls ? ['Reads the access rights of each object.'] : []),
      ],
    }),
  });
  const { push } = useToast();
  /** The user may have closed the dialog long before. */
  const tellEnd = (runId: string) => {
    // Events of other runs and those before the end pass by. At the end the listener removes
    // itself first, so a run gives one toast at most.
    const unsubscribe = api.onPiiProgress((news) => {
      if (news.runId !== runId || !hasEnded(news)) return;
      unsubscribe();
      // A message wins over the error text, and without both the toast has its title only. A
      // cancelled run gives no toast.
      const { phase, error = '', message = error } = news;
      const title = `Security scan of ${bucketName}`;
      if (phase !== 'cancelled') push({ variant: phase === 'done' ? 'info' : 'error', title, message });
    });
  };
  const stop = useChange({ request: () => api.piiCancelScan({ bucket }), touches });
  const clear = useChange({
    request: () => api.piiClearForBucket({ bucket }),
    reason: 'Failed to clear',
    touches,
  });

  return {
    start: useSettingChange(
      async (scan: NewScan) => {
        // The run id is known only from the answer, so following the scan has to wait for it.
        const { runId } = await start(scan);
        tellEnd(runId);
        return undefined;
      },
      { title: 'Scan not started', tellsDeclined: false },
    ),
    stop: useSettingChange(async () => {
      // It may have ended by itself meanwhile.
      await stop().catch((error) => {
        // With notRunning there is nothing left to stop, which is what the user wanted; other
        // errors go on to the caller.
        if (error.message !== 'notRunning') throw error;
      });
      return undefined;
    }),
    clear: useSettingChange(async () => {
      const question = {
        title: 'Clear the scan history?',
        message: `All scans of ${bucketName} and what they found are forgotten. The bucket itself stays as it is.`,
        confirmLabel: 'Clear history',
      };
      // Nothing is forgotten unless the user confirms.
      if (await askToConfirm(question)) await clear();
      return undefined;
    }),
  };
}

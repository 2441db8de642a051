import { type BulkRestoreOutcome, settledRestoreCodes } from '@corvane/bridge/bucket-settings/archive.ts';
import type { FailedObject } from '@corvane/bridge/bucket-settings/bulk.ts';
import { formatCount, pluralizeCount } from '../../text/formatNumbers.ts';
import type { ToastRequest } from '../../ui/index.ts';
import { describeFailures } from '../bulk/describeFailures.ts';

/** What a run over many objects has come to. */
export interface RestoreOutcome {
  initiated: number;
  extended: number;
  total: number;
  /** Sentences about objects of which S3 says that there is nothing to restore. */
  settled: readonly string[];
  /** What is still to be restored. */
  failed: readonly FailedObject[];
}

/** How an object is after each of these refusals. */
const settledStates: Record<(typeof settledRestoreCodes)[number], string> = {
  RestoreAlreadyInProgress: 'being restored already, as requested before',
  ObjectAlreadyInActiveTierError: 'in no archive tier now, and can be read without a restore',
};

export function readOutcome({
  initiatedCount,
  alreadyRestoredCount,
  failed,
}: BulkRestoreOutcome): RestoreOutcome {
  return {
    initiated: initiatedCount,
    extended: alreadyRestoredCount,
    total: initiatedCount + alreadyRestoredCount + failed.length,
    settled: settledRestoreCodes.flatMap((settled) => {
      const count = failed.filter(({ code }) => code === settled).length;
      const verb = count === 1 ? 'is' : 'are';
      return count ? `${pluralizeCount(count, 'object')} ${verb} ${settledStates[settled]}.` : [];
    }),
    failed: failed.filter(({ code }) => !Object.hasOwn(settledStates, code)),
  };
}

/** What the user is told when the run has ended. */
export function tellOutcome({ initiated, extended, settled, failed }: RestoreOutcome): ToastRequest {
  const done = initiated + extended;
  if (failed.length > 0) return describeFailures(done, failed.length, 'Restore failed');
  if (done === 0) return { title: 'Nothing to restore', message: settled.join(' ') };
  return {
    variant: 'success',
    title: 'Restore initiated',
    message: `${formatCount(initiated)} new + ${formatCount(extended)} extended.`,
  };
}

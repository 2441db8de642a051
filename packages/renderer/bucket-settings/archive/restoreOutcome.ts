import type { BulkRestoreOutcome } from '@corvane/bridge/bucket-settings/archive.ts';
import type { FailedObject } from '@corvane/bridge/bucket-settings/bulk.ts';
import { formatCount, pluralizeCount } from '../../formatNumbers.ts';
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

/** The code by which S3 refuses what it is restoring already. */
export const underWay = 'RestoreAlreadyInProgress';

/** The refusals after which there is nothing to do. */
const settledCodes: Record<string, string> = {
  [underWay]: 'being restored already, as requested before',
  ObjectAlreadyInActiveTierError: 'in no archive tier now, and can be read without a restore',
};

export function readOutcome({
  initiatedCount,
  alreadyRestoredCount,
  failed,
}: BulkRestoreOutcome): RestoreOutcome {
  const { settled = [], open = [] } = Object.groupBy(failed, ({ code }) =>
    Object.hasOwn(settledCodes, code) ? 'settled' : 'open',
  );
  return {
    initiated: initiatedCount,
    extended: alreadyRestoredCount,
    total: initiatedCount + alreadyRestoredCount + failed.length,
    settled: [...Map.groupBy(settled, ({ code }) => code)].map(
      ([code, { length }]) =>
        `${pluralizeCount(length, 'object')} ${length === 1 ? 'is' : 'are'} ${settledCodes[code]}.`,
    ),
    failed: open,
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

import type { MoneyLeaksReport } from '@corvane/bridge/money-leaks/report.ts';
import { pluralizeCount } from '../../text/formatNumbers.ts';

/** What a scan could not look at, or only in part: what it says nothing of is no all-clear there. */
export function missingFrom({ accountChecks, buckets }: MoneyLeaksReport): string[] {
  const incomplete = buckets.filter(({ status }) => status !== 'scanned');
  return [
    // Buckets of other accounts are checks that were skipped.
    ...accountChecks.flatMap(({ name, status }) =>
      status === 'unavailable' || name.startsWith('Bucket ') ? name : [],
    ),
    ...(incomplete.length ? [pluralizeCount(incomplete.length, 'bucket')] : []),
  ];
}

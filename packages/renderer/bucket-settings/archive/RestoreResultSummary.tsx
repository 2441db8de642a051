/*
 * Turns an ended bulk run into three counts, the list of failures and a few lines on what was
 * requested. The choice comes from the run itself, and the caller's actions pass straight through
 * to `BulkOutcomeView`.
 */
import type { ComponentProps } from 'react';
import { formatCount } from '../../text/formatNumbers.ts';
import { BulkOutcomeView } from '../bulk/BulkOutcomeView.tsx';
import type { EndedRun } from './useRestoring.ts';

interface Props extends Pick<ComponentProps<typeof BulkOutcomeView>, 'onTryAgain' | 'onClose'> {
  run: EndedRun;
}

/** What a run over many objects has come to. */
export function RestoreResultSummary({ run: { outcome, choice }, ...actions }: Props) {
  // The three counts can add up to less than `total`, which includes settled objects: 6 initiated,
  // 1 extended, 1 failed and 2 settled make 10.
  const { initiated, extended, settled, failed, total } = outcome;
  const { tier, restoreMode, days } = choice;
  const how = restoreMode === 'intelligent-tiering' ? 'Mode: Intelligent-Tiering' : `Window: ${days}d`;
  return (
    <BulkOutcomeView
      counts={[
        { label: 'Initiated', count: initiated, tone: 'success' },
        { label: 'Extended', count: extended, tone: 'info' },
        { label: 'Failed', count: failed.length, tone: 'danger' },
      ]}
      failed={failed}
      {...actions}
    >
      <div className="text-muted">
        <p>
          Tier: {tier} · {how} · Total: {formatCount(total)}
        </p>
        {settled.map((sentence) => (
          <p key={sentence}>{sentence}</p>
        ))}
      </div>
    </BulkOutcomeView>
  );
}

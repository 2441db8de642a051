import { formatCount } from '../../formatNumbers.ts';
import { BulkOutcome } from '../bulk/BulkOutcome.tsx';
import type { EndedRun } from './useRestoring.ts';

/** What a run over many objects has come to. */
export function RestoreResultSummary({ run: { outcome, choice } }: { run: EndedRun }) {
  const { initiated, extended, settled, failed, total } = outcome;
  const { tier, restoreMode, days } = choice;
  const how = restoreMode === 'intelligent-tiering' ? 'Mode: Intelligent-Tiering' : `Window: ${days}d`;
  return (
    <BulkOutcome
      counts={[
        { label: 'Initiated', count: initiated, tone: 'success' },
        { label: 'Extended', count: extended, tone: 'info' },
        { label: 'Failed', count: failed.length, tone: 'danger' },
      ]}
      failed={failed}
    >
      <div className="text-muted">
        <p>
          Tier: {tier} · {how} · Total: {formatCount(total)}
        </p>
        {settled.map((sentence) => (
          <p key={sentence}>{sentence}</p>
        ))}
      </div>
    </BulkOutcome>
  );
}

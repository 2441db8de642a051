/*
 * Renders one action of a lifecycle cost plan as a card that grows with the figures the plan has.
 * Without an object count or a current storage cost the line for it is left out. The request cost
 * shows for transitions only, and the exposure only when it is neither absent nor zero.
 */
import type { LifecycleCostAction } from '@corvane/bridge/bucket-settings/lifecycle.ts';
import { visibleName } from '@corvane/bridge/visibleText.ts';
import { formatLifecycleUsd } from '../../../cost/index.ts';
import { formatCount, pluralizeCount } from '../../../text/formatNumbers.ts';
import { formatObjectSize } from '../../../text/formatObjectSize.ts';
import { Badge } from '../../../ui/index.ts';
import { SettingCard } from '../../setting/SettingCard.tsx';

/** What one action of a lifecycle rule would do to the bucket's objects, and what that costs or saves. */
export function LifecycleCostActionCard({ action }: { action: LifecycleCostAction }) {
  // The zeros stand in only for undefined figures, and are seen only beside a figure that is
  // there: with `now` at 2 and no cost after, the card still sets 0 against it.
  const {
    objectCount,
    sourceBytes = 0,
    monthlyStorageBeforeUsd: now,
    monthlyStorageAfterUsd: after = 0,
    monthlySavingsUsd: savings = 0,
    transitionRequestCostUsd: once,
    breakEvenMonths,
    maximumEarlyDeletionExposureUsd: exposure,
    minimumStorageDurationDays,
  } = action;
  const target = action.targetStorageClass ? ` → ${action.targetStorageClass}` : '';
  // A null or absent value reads as never, whereas 0 is a number and gives `0.0 months`.
  const breakEven =
    typeof breakEvenMonths === 'number'
      ? `${breakEvenMonths.toFixed(1)} months`
      : 'never at current estimate';
  // Hyphens become spaces, as in `Rule 2 · noncurrent transition → GLACIER`. Savings of exactly 0
  // take the success colour, as only negative ones count as a loss.
  return (
    <SettingCard
      // There may be thousands.
      className="[contain-intrinsic-size:auto_6rem] [content-visibility:auto]"
      name={`${visibleName(action.ruleId)} · ${action.action.replaceAll('-', ' ')}${target}`}
      badges={
        action.afterDays !== undefined && <Badge variant="outline">{`after ${action.afterDays}d`}</Badge>
      }
    >
      {objectCount !== undefined && (
        <p className="text-muted">
          {`${formatCount(objectCount)} eligible object(s) · ${formatObjectSize(sourceBytes)}`}
        </p>
      )}
      {now !== undefined && (
        <p className="flex flex-wrap gap-x-4 tabular-nums">
          <span>{`Now ${formatLifecycleUsd(now)}/mo`}</span>
          <span>{`After ${formatLifecycleUsd(after)}/mo`}</span>
          <span className={savings < 0 ? 'text-danger' : 'text-success'}>
            {`Savings ${formatLifecycleUsd(savings)}/mo`}
          </span>
        </p>
      )}
      {once !== undefined && action.action.includes('transition') && (
        <p className="text-muted">
          {`One-time transition requests: ${formatLifecycleUsd(once)} · break-even: ${breakEven}`}
        </p>
      )}
      {!!exposure && (
        <p className="text-warning">
          {`Maximum minimum-duration exposure: ${formatLifecycleUsd(exposure)} across ${pluralizeCount(minimumStorageDurationDays ?? 0, 'day')}.`}
        </p>
      )}
      {action.warnings.map((warning) => (
        <p key={warning} className="text-warning">
          {warning}
        </p>
      ))}
    </SettingCard>
  );
}

/*
 * Shows a rule's conditions as named facts, or "Whole bucket" where there are none.
 */
import type { LifecycleRule } from '@corvane/bridge/bucket-settings/lifecycle.ts';
import { formatObjectSize } from '../../../text/formatObjectSize.ts';
import { conditionsOf } from '../../setting/conditionsOf.ts';
import { Fact, Facts, FilterFacts } from '../../setting/Facts.tsx';

/** Which objects a rule is for. */
export function LifecycleFilterSummary({ rule }: { rule: LifecycleRule }) {
  const { prefix, tags, objectSizeGreaterThan: min, objectSizeLessThan: max } = conditionsOf(rule);
  // Compared with undefined because 0 is a limit too, and is shown as "≤ 0 B".
  const hasSize = min !== undefined || max !== undefined;
  // An empty prefix fits every object, so it counts as no condition.
  if (!prefix && !tags.length && !hasSize) return <p>Whole bucket</p>;
  return (
    <Facts>
      <FilterFacts prefix={prefix} tags={tags} />
      {hasSize && (
        <Fact name="Size">
          {[
            min !== undefined && `≥ ${formatObjectSize(min)}`,
            max !== undefined && `≤ ${formatObjectSize(max)}`,
          ]
            .filter(Boolean)
            .join(' ')}
        </Fact>
      )}
    </Facts>
  );
}

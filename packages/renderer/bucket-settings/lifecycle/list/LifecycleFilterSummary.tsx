import type { LifecycleRule } from '@corvane/bridge/bucket-settings/lifecycle.ts';
import { visibleName } from '@corvane/bridge/visibleText.ts';
import { formatObjectSize } from '../../../formatObjectSize.ts';
import { ExactName } from '../../../ui/index.ts';
import { conditionsOf } from '../conditionsOf.ts';

/** Which objects a rule is for. */
export function LifecycleFilterSummary({ rule }: { rule: LifecycleRule }) {
  const { prefix, tags, objectSizeGreaterThan: min, objectSizeLessThan: max } = conditionsOf(rule);
  const hasSize = min !== undefined || max !== undefined;
  if (!prefix && !tags.length && !hasSize) return <p>Whole bucket</p>;
  return (
    <p className="flex flex-wrap gap-x-4">
      {prefix && (
        <span>
          <span className="text-muted">Prefix: </span>
          <ExactName name={prefix} />
        </span>
      )}
      {tags.length > 0 && (
        <span>
          <span className="text-muted">Tags: </span>
          {tags.map(({ key, value }) => visibleName(`${key}=${value}`)).join(', ')}
        </span>
      )}
      {hasSize && (
        <span>
          <span className="text-muted">Size:</span>
          {min !== undefined && ` ≥ ${formatObjectSize(min)}`}
          {max !== undefined && ` ≤ ${formatObjectSize(max)}`}
        </span>
      )}
    </p>
  );
}

/*
 * Lets the user choose how a sync compares, which way objects take and how many a run may handle.
 * The form is held by the caller: values come in through it, and each field hands back its own
 * change. The section's description repeats the chosen comparison and route, so both can be read
 * while it is folded.
 */
import { ChoiceField, CollapsibleSection, NumberField } from '../../ui/index.ts';
import { routeNames } from '../routeNames.ts';
import type { SyncForm } from './syncForm.ts';

interface Props {
  form: SyncForm;
  onChange: (changes: Partial<SyncForm>) => void;
}

const comparisons = { fast: 'Fast · size + ETag', verified: 'Verified · checksum + metadata' };

/** How both sides are compared and objects are copied, folded away: the usual way is right for most. */
export function ComparisonFields({ form, onChange }: Props) {
  const { comparisonMode, strategy, maxObjectsPerRun, destination } = form;
  // Takes S3 Batch Operations out of the choices. The names depend on the destination, whose own
  // endpoint turns "direct" into "Direct on the server".
  const { managed, ...routes } = routeNames(destination.accountId);
  return (
    <CollapsibleSection
      title="Comparison and route"
      description={`${comparisons[comparisonMode]} · path: ${routes[strategy]}`}
    >
      <div className="grid gap-3 sm:grid-cols-3">
        <ChoiceField
          label="Comparison"
          name="Sync comparison mode"
          choices={comparisons}
          value={comparisonMode}
          onChange={(comparisonMode) => onChange({ comparisonMode })}
        />
        <ChoiceField
          label="Transfer route"
          name="Sync transfer strategy"
          choices={routes}
          value={strategy}
          onChange={(strategy) => onChange({ strategy })}
        />
        <NumberField
          label="Object safety limit"
          min={1000}
          max={2_000_000}
          value={maxObjectsPerRun}
          onChange={(maxObjectsPerRun) => onChange({ maxObjectsPerRun })}
        />
      </div>
    </CollapsibleSection>
  );
}

/*
 * Lists past and running imports in the order in which they are given, each as a card with its
 * start time and a badge for its state.
 */
import type { InventoryRun } from '@corvane/bridge/local-index/inventory.ts';
import { SettingCard } from '../bucket-settings/index.ts';
import { formatDateTime } from '../text/formatDateTime.ts';
import { pluralizeCount } from '../text/formatNumbers.ts';
import { Badge, Section } from '../ui/index.ts';

/**
 * `as const` keeps each variant a literal type instead of a plain string. Running and cancelled
 * runs look alike, so only the label tells them apart.
 */
const states = {
  running: { label: 'Running', variant: 'outline' },
  success: { label: 'Indexed', variant: 'success' },
  failed: { label: 'Failed', variant: 'destructive' },
  cancelled: { label: 'Cancelled', variant: 'outline' },
} as const;

/** How the last reports were read in. */
export function IngestRuns({ runs }: { runs: readonly InventoryRun[] }) {
  // The row count appears in any state once it is known, even when it is 0. An error is shown only
  // for a failed run.
  return (
    <Section title="Recent runs">
      <ul aria-label="Recent runs" className="grid gap-2">
        {runs.map(({ id, inventoryId, startedAt, status, objectCount, error }) => (
          <SettingCard
            key={id}
            name={formatDateTime(startedAt)}
            badges={<Badge variant={states[status].variant}>{states[status].label}</Badge>}
          >
            <p className="text-muted text-xs">
              {inventoryId}
              {objectCount !== undefined && ` · ${pluralizeCount(objectCount, 'row')}`}
            </p>
            {status === 'failed' && error && <p className="text-sm">{error}</p>}
          </SettingCard>
        ))}
      </ul>
    </Section>
  );
}

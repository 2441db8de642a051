/*
 * Draws a rule's transitions as a row of badges that starts at STANDARD, with the time before each
 * further class. `Step` draws one of them, and the rule card uses it for old versions too.
 */
import type { LifecycleRule } from '@corvane/bridge/bucket-settings/lifecycle.ts';
import { ArrowRight } from 'lucide-react';
import { Badge } from '../../../ui/index.ts';
import { storageClassLabel } from '../../storageClassLabel.ts';
import { dayOf } from '../dayOf.ts';

/** The storage classes that an object goes through, with when it gets there. */
export function LifecycleTransitionBadges({ transitions }: Required<Pick<LifecycleRule, 'transitions'>>) {
  // `toSorted` makes a new array, so the rule keeps its own order. Steps after 90 and 30 days show
  // as 30, 90; one with a date counts as 0 and comes before them.
  const steps = transitions?.toSorted((one, other) => (one.days ?? 0) - (other.days ?? 0)) ?? [];
  return (
    <p className="flex flex-wrap items-center gap-1.5">
      <Badge variant="secondary">STANDARD</Badge>
      {steps.map(({ days, date, storageClass }) => (
        <Step
          key={`${storageClass} ${days} ${date}`}
          when={days === undefined ? (date ? dayOf(date) : '?') : `${days}d`}
          storageClass={storageClass}
        />
      ))}
    </p>
  );
}

/** When objects go to a storage class. */
export function Step({ when, storageClass = '' }: { when: string; storageClass: string | undefined }) {
  return (
    <span className="flex items-center gap-1.5">
      <span className="text-muted tabular-nums">{when}</span>
      <ArrowRight aria-hidden className="size-3.5 text-muted" />
      <Badge variant="secondary">{storageClassLabel(storageClass)}</Badge>
    </span>
  );
}

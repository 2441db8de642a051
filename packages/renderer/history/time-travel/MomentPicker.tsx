/*
 * Renders the form that chooses a past moment: a date and time field with a Travel button, and
 * shortcuts that count back from now. It holds no state of its own; the text, its fault and the
 * chosen moment all go through the `picked` object from the parent. Typing hands the text to
 * `type`, and submitting calls `travel`, while a shortcut skips the field and gives `pick` an ISO
 * text at once.
 */
import { Button, Field, Input } from '../../ui/index.ts';
import { toDateTimeLocalValue } from './localTime.ts';
import type { PickedMoment } from './usePickedMoment.ts';

interface Props {
  picked: PickedMoment;
  disabled: boolean;
}

/**
 * In milliseconds, as `Date.now()` counts, so that a span can be subtracted from it directly.
 */
const hour = 3_600_000;

/**
 * The labels also serve as React keys, so no two may be alike.
 */
const timeTravelQuickPicks = [
  { label: '1 hour ago', span: hour },
  { label: '6 hours ago', span: 6 * hour },
  { label: '1 day ago', span: 24 * hour },
  { label: '7 days ago', span: 7 * 24 * hour },
  { label: '30 days ago', span: 30 * 24 * hour },
];

/** Takes a moment by its date and time, or by how long ago it was. */
export function MomentPicker({ picked, disabled }: Props) {
  return (
    <form
      noValidate
      className="flex shrink-0 flex-wrap items-start gap-x-2 gap-y-1 px-5 py-4"
      onSubmit={(event) => {
        // Otherwise the browser would submit the form itself and load the page anew.
        event.preventDefault();
        picked.travel();
      }}
    >
      <Field label="View bucket as it was at" fault={picked.fault}>
        {(attributes) => (
          <Input
            {...attributes}
            type="datetime-local"
            step={1}
            // A latest time also keeps the year at four digits.
            max={`${toDateTimeLocalValue(Date.now()).slice(0, 10)}T23:59:59`}
            disabled={disabled}
            value={picked.field}
            onChange={(event) => picked.type(event.target.value)}
            className="w-58 tabular-nums"
          />
        )}
      </Field>
      {/* As far down as the field under its label. */}
      <Button type="submit" disabled={disabled} className="mt-6.5">
        Travel
      </Button>
      <div className="mt-6.5 ml-auto flex flex-wrap">
        {timeTravelQuickPicks.map(({ label, span }) => (
          <Button
            key={label}
            variant="ghost"
            disabled={disabled}
            className="px-2.5 text-muted hover:text-ink"
            onClick={() => picked.pick(new Date(Date.now() - span).toISOString())}
          >
            {label}
          </Button>
        ))}
      </div>
    </form>
  );
}

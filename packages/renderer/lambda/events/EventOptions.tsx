/*
 * Shows the events of one category as cards to tick, and hands the whole new choice to the parent,
 * which keeps it.
 */
import type { S3_EVENT_CATEGORIES } from '@corvane/bridge/lambda/s3Events.ts';
import { OptionCard } from '../../ui/index.ts';

interface Props {
  events: (typeof S3_EVENT_CATEGORIES)[number]['events'];
  chosen: readonly string[];
  onChange: (chosen: string[]) => void;
}

/** The events of a category, to be chosen one by one. */
export function EventOptions({ events, chosen, onChange }: Props) {
  const toggle = (event: string, isChosen: boolean) => {
    // Taken out first in either case, so no event is in the list twice. Chosen events of other
    // categories stay.
    const others = chosen.filter((each) => each !== event);
    onChange(isChosen ? [...others, event] : others);
  };
  return events.map(({ value, label }) => (
    <OptionCard
      key={value}
      label={label}
      detail={<span className="wrap-anywhere font-mono">{value}</span>}
      checked={chosen.includes(value)}
      onChange={(isChosen) => toggle(value, isChosen)}
    />
  ));
}

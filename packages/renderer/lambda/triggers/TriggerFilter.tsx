/*
 * Draws the two halves of a notification's filter, its events as badges and its key prefix and
 * suffix as facts. Both components render nothing when there is nothing to say.
 */
import type { KeyFilter } from '@corvane/bridge/lambda/notificationConflicts.ts';
import { Fact, Facts } from '../../bucket-settings/index.ts';
import { Badge, ExactName } from '../../ui/index.ts';

/** For which events something runs. */
export function EventBadges({ events }: { events: readonly string[] }) {
  // Avoids an empty list that would still be announced as "Events".
  if (events.length === 0) return null;
  return (
    <ul aria-label="Events" className="flex flex-wrap gap-1">
      {events.map((event) => (
        <li key={event}>
          <Badge variant="outline">{event}</Badge>
        </li>
      ))}
    </ul>
  );
}

/** For which keys something runs, if not for all. */
export function KeyFacts({ prefix, suffix }: KeyFilter) {
  // Without either part the filter lets all keys through, so no facts are drawn. With just one,
  // the other is left out.
  if (!prefix && !suffix) return null;
  return (
    <Facts>
      {prefix && (
        <Fact name="Prefix">
          <code>
            <ExactName name={prefix} />
          </code>
        </Fact>
      )}
      {suffix && (
        <Fact name="Suffix">
          <code>
            <ExactName name={suffix} />
          </code>
        </Fact>
      )}
    </Facts>
  );
}

/*
 * Draws one statement of a policy as a list item: a head line with its number, effect, Sid and a
 * mark for conditions, then a row for each element. It parses nothing itself and must stand inside
 * a list, as its root is an `li`.
 */
import { visibleName } from '@corvane/bridge/visibleText.ts';
import { Badge } from '../../../ui/index.ts';
import type { StatementSummary } from '../../policy-checks/parsePolicyStructure.ts';

interface Props {
  /** Its place in the policy, from 1. */
  number: number;
  statement: StatementSummary;
}

/** Whom a statement lets in or keeps out, what it is about and where. */
export function PolicyStatementCard({ number, statement }: Props) {
  // An effect other than exactly 'Allow' gets the destructive badge, so an unexpected value never
  // looks permissive. The element `name` is the React key and must occur once per statement.
  const { sid, effect, hasCondition, elements } = statement;
  return (
    <li className="wrap-anywhere grid select-text gap-1 rounded-md border border-line px-2.5 py-2">
      <div className="flex flex-wrap items-center gap-1.5">
        <span className="text-muted text-xs">#{number}</span>
        <Badge variant={effect === 'Allow' ? 'success' : 'destructive'}>{visibleName(effect)}</Badge>
        {sid && <span className="min-w-0 font-medium">{visibleName(sid)}</span>}
        {hasCondition && <Badge variant="outline">Condition</Badge>}
      </div>
      <dl className="grid gap-0.5 text-xs">
        {elements.map(({ name, values }) => (
          <div key={name}>
            <dt className="inline text-muted">{name}: </dt>
            <dd className="inline font-mono">{visibleName(values.join(', '))}</dd>
          </div>
        ))}
      </dl>
    </li>
  );
}

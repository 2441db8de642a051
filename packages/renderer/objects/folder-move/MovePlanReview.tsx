/*
 * Lays out a planned folder move before it runs: totals as tiles, then warnings, the requests with
 * their prices, and a few sample key changes. The cost is worked out once here from the plan's
 * requests and the priced region, then handed to `MoveRequests`, so the tile and the table rest on
 * the same figures. Nothing here changes the plan or starts the move.
 */
import type { PrefixMovePlan, PrefixMoveWarning } from '@corvane/bridge/objects/folderMovePlan.ts';
import { visibleName } from '@corvane/bridge/visibleText.ts';
import { ArrowRight } from 'lucide-react';
import { usePricedRegion } from '../../connections/index.ts';
import { formatUsd } from '../../cost/index.ts';
import { formatCount } from '../../text/formatNumbers.ts';
import { formatObjectSize } from '../../text/formatObjectSize.ts';
import { InlineNotice, ItemName } from '../../ui/index.ts';
import { MoveRequests } from './MoveRequests.tsx';
import { prefixMoveRequestCost } from './prefixMoveRequestCost.ts';

/** What a move will do, for the user to look over. */
export function MovePlanReview({ plan }: { plan: PrefixMovePlan }) {
  const { objectCount, totalBytes, exact, largeObjects, requests, warnings, sample } = plan;
  const region = usePricedRegion();
  // Two cases must stay apart: no region means no cost at all and the tile is left out, while a
  // cost whose `total` is undefined keeps the tile and reads "Rate unavailable".
  const cost = region ? prefixMoveRequestCost(requests, region) : undefined;
  // Marks the object count and the data size as lower bounds when the plan is not exact.
  const orMore = exact ? '' : '+';
  // Warning ids and the `from` keys serve as React keys, so each must be unique within its list.
  // An empty `to` is shown as the bucket root, as it would otherwise be a blank cell. With 120
  // objects and 5 samples the last line counts 115 more; it is absent when the samples cover
  // everything.
  return (
    <>
      <dl className="flex gap-3">
        <Tile label="Objects" value={formatCount(objectCount) + orMore} />
        <Tile label="Data" value={formatObjectSize(totalBytes) + orMore} />
        <Tile label="Over 5 GB" value={formatCount(largeObjects)} />
        {cost && (
          <Tile
            label="Est. request cost"
            value={cost.total === undefined ? 'Rate unavailable' : formatUsd(cost.total)}
          />
        )}
      </dl>
      {warnings.length > 0 && (
        <ul aria-label="Warnings" className="grid gap-2">
          {warnings.map(({ id, severity, message }) => (
            <li key={id}>
              <InlineNotice variant={looks[severity]}>{message}</InlineNotice>
            </li>
          ))}
        </ul>
      )}
      <MoveRequests plan={plan} cost={cost} region={region} />
      {sample.length > 0 && (
        <section
          aria-label="Example key changes"
          className="rounded-md border border-line bg-canvas px-3 py-2 font-mono text-code"
        >
          <ul>
            {sample.map(({ from, to }) => (
              <li
                key={from}
                title={`${visibleName(from)} → ${visibleName(to)}`}
                className="grid grid-cols-[1fr_auto_1fr] items-center gap-2 py-0.5 *:min-w-0"
              >
                <ItemName name={from} />
                <ArrowRight aria-label="→" className="size-3.5 text-muted" />
                {to ? <ItemName name={to} /> : <span className="text-muted">(bucket root)</span>}
              </li>
            ))}
          </ul>
          {objectCount > sample.length && (
            <p className="py-0.5 text-muted">+{formatCount(objectCount - sample.length)} more</p>
          )}
        </section>
      )}
    </>
  );
}

/**
 * `satisfies` makes a new severity a type error until it is given a look here, and `as const`
 * keeps the literal names for `variant`. Standing below the component is fine, since it is read
 * only on rendering.
 */
const looks = { blocking: 'danger', warning: 'warning', info: 'neutral' } as const satisfies Record<
  PrefixMoveWarning['severity'],
  string
>;

/**
 * Must stand inside a `dl`, where a `div` may group a term with its description. The value comes
 * already formatted, including any "+".
 */
function Tile({ label, value }: { label: string; value: string }) {
  return (
    <div className="flex-1 rounded-md border border-line px-3 py-2">
      <dt className="text-muted text-xs">{label}</dt>
      <dd className="font-semibold text-base tabular-nums">{value}</dd>
    </div>
  );
}

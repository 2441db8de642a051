/*
 * Tabulates the requests a move sends and, where a cost is given, what they are estimated to cost.
 * The presence of `cost` decides the shape: it adds the price column, the sentence about the rates
 * and the list of permissions. Counts and storage classes come from the plan and are shown either
 * way.
 */
import type { PrefixMovePlan } from '@corvane/bridge/objects/folderMovePlan.ts';
import { formatUsd } from '../../cost/index.ts';
import { formatCount } from '../../text/formatNumbers.ts';
import { Table, TableBody, TableCell, TableHead, TableHeader, TableRow } from '../../ui/index.ts';
import type { prefixMoveRequestCost } from './prefixMoveRequestCost.ts';

interface Props {
  plan: PrefixMovePlan;
  /** None where AWS bills nothing. */
  cost: ReturnType<typeof prefixMoveRequestCost> | undefined;
  /** The Region whose prices these are. */
  region: string;
}

/** The requests of a move, and what each kind of them costs. */
export function MoveRequests({ plan: { requests, storageClasses }, cost, region }: Props) {
  // The names double as React keys and must differ. Deletions are marked free here and take no
  // price from `cost`. `as const` keeps each row a tuple, so that name, count and price have their
  // own types when taken apart.
  const rows = [
    ['COPY, multipart parts and LIST (PUT-class)', requests.putClassRequests, priceText(cost?.put)],
    ['HEAD verification and tag reads (GET-class)', requests.getClassRequests, priceText(cost?.get)],
    ['DELETE', requests.deleteRequests, 'Free'],
  ] as const;
  // One entry per class, such as "STANDARD 12"; an empty list ends up as "none" in the sentence
  // below the table.
  const classes = storageClasses.map(
    ({ storageClass, objects }) => `${storageClass} ${formatCount(objects)}`,
  );
  // The heading and the cells of the price column test the same `cost`; changing only one would
  // leave the rows and the header with different numbers of columns.
  return (
    <div className="grid gap-2">
      <div className="rounded-md border border-line">
        <Table aria-label="Requests this move sends" className="[--spacing-row:1.75rem]">
          <TableHeader>
            <TableRow>
              <TableHead>Requests</TableHead>
              <TableHead className="text-right">Count</TableHead>
              {cost && <TableHead className="text-right">Estimate</TableHead>}
            </TableRow>
          </TableHeader>
          <TableBody>
            {rows.map(([name, count, price]) => (
              <TableRow key={name}>
                <TableCell>{name}</TableCell>
                <TableCell className="text-right tabular-nums">{formatCount(count)}</TableCell>
                {cost && <TableCell className="text-right tabular-nums">{price}</TableCell>}
              </TableRow>
            ))}
          </TableBody>
        </Table>
      </div>
      <p className="text-muted text-xs">
        {cost && `${describePrices(cost.total, region)} `}
        Storage classes: {classes.join(', ') || 'none'}.
      </p>
      {cost && <p className="text-muted text-xs">Permissions: {permissions.join(', ')}.</p>}
    </div>
  );
}

/** What a move needs at AWS. */
const permissions = [
  's3:ListBucket',
  's3:GetObject',
  's3:PutObject',
  's3:DeleteObject',
  's3:GetObjectTagging',
  's3:PutObjectTagging',
];

/**
 * Tests for undefined and not for a falsy value, so that a price of 0 is still shown as an amount.
 * The dash stands for a missing rate.
 */
const priceText = (usd: number | undefined) => (usd === undefined ? '—' : formatUsd(usd));

/**
 * Called only when there is a cost. An undefined total means that no rate is known for the region,
 * the same case in which the tile of `MovePlanReview` says "Rate unavailable".
 */
function describePrices(total: number | undefined, region: string): string {
  return total === undefined
    ? `No public request rates are bundled for ${region}.`
    : `Priced for ${region} with the bundled public request rates; retries add requests.`;
}

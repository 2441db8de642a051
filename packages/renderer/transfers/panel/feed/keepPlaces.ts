import type { TransferRow } from '../rows/transferRow.ts';

/**
 * Leaves the transfers that still run in the order in which they were listed before. Each change makes one the latest,
 * and no row may slip away under the pointer when its neighbour's button cancels something. New ones come first, but
 * those that wait for their turn stand below the running ones, the next on top.
 */
export function keepPlaces(before: readonly TransferRow[], now: readonly TransferRow[]): TransferRow[] {
  const places = new Map(before.filter(isActive).map(({ id }, place) => [id, place]));
  const sorted = (rows: readonly TransferRow[], placeOfNew: number) =>
    rows.toSorted((one, other) => (places.get(one.id) ?? placeOfNew) - (places.get(other.id) ?? placeOfNew));
  const active = now.filter(isActive);
  return [
    ...sorted(
      active.filter((row) => !isWaiting(row)),
      -1,
    ),
    ...sorted(active.filter(isWaiting).reverse(), places.size),
    ...now.filter((row) => !isActive(row)),
  ];
}

const isActive = ({ group }: TransferRow) => group === 'active';
const isWaiting = ({ status }: TransferRow) => status === 'queued';

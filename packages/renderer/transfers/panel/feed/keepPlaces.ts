import type { TransferRow } from '../rows/transferRow.ts';

/**
 * Leaves the transfers that still run in the order in which they were listed before. Each change makes one the latest,
 * and no row may slip away under the pointer when its neighbour's button cancels something.
 */
export function keepPlaces(before: readonly TransferRow[], now: readonly TransferRow[]): TransferRow[] {
  const running = before.filter(isRunning).map(({ id }) => id);
  return [
    ...now.filter(isRunning).sort((one, other) => running.indexOf(one.id) - running.indexOf(other.id)),
    ...now.filter((row) => !isRunning(row)),
  ];
}

const isRunning = ({ group }: TransferRow) => group === 'active';

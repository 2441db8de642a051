import type { TransfersSummary } from '../../transfersPanelStore.ts';
import type { TransferRow } from './transferRow.ts';

const none: TransfersSummary = { active: 0, attention: 0, paused: 0, done: 0 };

/** How many transfers each group has: these rows, and others that have none. */
export function summarizeTransferGroups(rows: readonly TransferRow[], others = none): TransfersSummary {
  const { active, attention, paused, done } = others;
  const summary = { active, attention, paused, done };
  for (const { group } of rows) summary[group]++;
  return summary;
}

/** How much of it is done, by bytes or else by objects; nothing when no total is known. */
export function transferPercent(row: TransferRow): number | undefined {
  const { transferredBytes, totalBytes, objectsDone, objectsTotal } = row;
  if (totalBytes && transferredBytes !== undefined)
    return Math.min(100, (transferredBytes / totalBytes) * 100);
  if (objectsTotal && objectsDone !== undefined) return Math.min(100, (objectsDone / objectsTotal) * 100);
  return undefined;
}

/** The seconds that the rest takes at this rate; nothing when that cannot be told. */
export function transferEtaSeconds(row: TransferRow, rate: number | undefined): number | undefined {
  if (!rate || rate <= 0 || !row.totalBytes || row.transferredBytes === undefined) return undefined;
  const rest = row.totalBytes - row.transferredBytes;
  return rest > 0 ? Math.ceil(rest / rate) : undefined;
}

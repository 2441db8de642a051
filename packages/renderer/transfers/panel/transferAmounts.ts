import { formatCount } from '../../text/formatNumbers.ts';
import { formatTimeLeft, formatTransferBytes, formatTransferRate } from '../formatTransfer.ts';
import { transferEtaSeconds } from './rows/transferFigures.ts';
import type { TransferRow } from './rows/transferRow.ts';

/** How much has come across, as in "1.5 MB of 12.0 MB · 3 / 20 objects"; empty while nothing is known. */
export function describeAmounts(row: TransferRow): string {
  const { transferredBytes, totalBytes, objectsDone, objectsTotal } = row;
  const parts: string[] = [];
  if (totalBytes !== undefined || transferredBytes) {
    const total = totalBytes ? ` of ${formatTransferBytes(totalBytes)}` : '';
    parts.push(`${formatTransferBytes(transferredBytes)}${total}`);
  }
  if (objectsTotal !== undefined || objectsDone) {
    const total = objectsTotal ? ` / ${formatCount(objectsTotal)}` : '';
    parts.push(`${formatCount(objectsDone ?? 0)}${total} objects`);
  }
  return parts.join(' · ');
}

/** How fast a running transfer is, in bytes per second, and how long it will take; empty while it stands still. */
export function describePace(row: TransferRow, rate: number | undefined): string {
  const isWaiting = [row.error, row.note].some((text) => text?.startsWith('Waiting for '));
  if (row.group !== 'active' || isWaiting) return '';
  const parts = [formatTransferRate(rate), formatTimeLeft(transferEtaSeconds(row, rate))];
  return parts.filter(Boolean).join(' · ');
}

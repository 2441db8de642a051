/*
 * Checks billing figures that arrive as unknown data and rebuilds them from the listed fields, so
 * that extra properties are dropped.
 */
import type { BilledContext } from '@corvane/bridge/money-leaks/report.ts';
import { isRecord } from '../../requests/isRecord.ts';

const amounts = ['s3TotalUsd', 'storageUsd', 'requestsUsd', 'dataTransferUsd', 'otherUsd'] as const;

/** What the window knows of the bill; nothing unless all of it is in order. */
export function validateBilledContext(sent: unknown): BilledContext | undefined {
  if (!isRecord(sent) || sent.source !== 'Cost Explorer') return undefined;
  const { source, periodStart, periodEnd, unit } = sent;
  // Tests the shape only: 2026-13-45 passes, 2026-1-5 does not.
  const isDay = (value: unknown) => typeof value === 'string' && /^\d{4}-\d\d-\d\d$/.test(value);
  // NaN fails the comparison with 0, and Infinity the one with 1e12.
  const isAmount = (value: unknown) => typeof value === 'number' && value >= 0 && value < 1e12;
  const isSound =
    isDay(periodStart) &&
    isDay(periodEnd) &&
    /^[A-Z]{3}$/.test(String(unit)) &&
    amounts.every((name) => isAmount(sent[name]));
  if (!isSound) return undefined;
  const known = Object.fromEntries(amounts.map((name) => [name, sent[name]]));
  return { source, periodStart, periodEnd, unit, ...known } as BilledContext;
}

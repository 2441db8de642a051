import { ATHENA_USD_PER_TB } from '../priceList.ts';

interface PartitionHealth {
  billedBytes: number;
  estimatedUsd: number;
  severity: 'high' | 'consider' | 'healthy';
  message: string;
  /** By which the table could be partitioned. */
  suggestedColumns: string[];
  /** What tells Athena of such partitions, as in "projection.enabled=true". */
  projectionProperties: string[];
}

/** Athena bills a query as if it had read at least this much. */
const leastBilled = 10 * 1024 ** 2;

const integers = (range: string, digits?: number) => [
  'type=integer',
  `range=${range}`,
  ...(digits ? [`digits=${digits}`] : []),
];
const dates = ['type=date', 'range=NOW-10YEARS,NOW', 'format=yyyy-MM-dd'];
const names = ['type=enum', 'values=REPLACE_WITH_VALUES'];

/** The columns by which tables are partitioned most, with what Athena has to know of their values. */
const projections: Record<string, string[]> = {
  year: integers('2000,2100'),
  month: integers('1,12', 2),
  day: integers('1,31', 2),
  date: dates,
  dt: dates,
  region: names,
  tenant_id: names,
  account_id: names,
};
const usualColumns = new RegExp(`\\b(${Object.keys(projections).join('|')})\\b`, 'gi');

/** Tells what a run has cost, and whether partitions would let it read less. */
export function assessPartitionHealth(
  bytesScanned: number,
  query: string,
  partitionColumns: readonly string[] = [],
): PartitionHealth {
  if (!Number.isFinite(bytesScanned) || bytesScanned < 0) throw new Error('Scanned bytes cannot be negative');
  const billedBytes = Math.max(bytesScanned, leastBilled);
  const known = new Set(partitionColumns.map((column) => column.toLowerCase()));
  const named = new Set(query.match(usualColumns)?.map((column) => column.toLowerCase()));
  const suggestedColumns = [...named.difference(known)];
  const properties = suggestedColumns.flatMap((column) =>
    projections[column]!.map((property) => `projection.${column}.${property}`),
  );
  return {
    billedBytes,
    estimatedUsd: (billedBytes / 1e12) * ATHENA_USD_PER_TB,
    ...verdictOn(bytesScanned, suggestedColumns.length > 0, known.size > 0),
    suggestedColumns,
    projectionProperties: properties.length ? ['projection.enabled=true', ...properties] : [],
  };
}

function verdictOn(
  bytesScanned: number,
  hasSuggestion: boolean,
  isPartitioned: boolean,
): Pick<PartitionHealth, 'severity' | 'message'> {
  if (bytesScanned >= 1e11 && hasSuggestion)
    return {
      severity: 'high',
      message: 'This run scanned at least 100 GB while filtering on non-partition columns.',
    };
  if (bytesScanned >= 1e10 && !isPartitioned)
    return {
      severity: 'consider',
      message: 'This run scanned at least 10 GB and no partition columns are configured.',
    };
  return { severity: 'healthy', message: 'No obvious partition issue was detected for this run.' };
}

import { formatCount } from '../../text/formatNumbers.ts';
import { formatPropertiesBytes } from '../cost/formatPropertiesBytes.ts';

/** The figures that can be looked at, by their names at AWS. */
export const storageLensMetricLabels = {
  StorageBytes: 'Storage size',
  ObjectCount: 'Object count',
  BucketCount: 'Bucket count',
};

export type StorageLensMetric = keyof typeof storageLensMetricLabels;

export function formatStorageLensMetric(metric: StorageLensMetric, value: number | null | undefined): string {
  if (value === null || value === undefined) return '—';
  return metric === 'StorageBytes' ? formatPropertiesBytes(value) : formatCount(Math.round(value));
}

const dayFormat = new Intl.DateTimeFormat(undefined, { dateStyle: 'medium', timeZone: 'UTC' });

/** The day of a figure. AWS counts the days of UTC. */
export function formatStorageLensDay(timestamp: string): string {
  return dayFormat.format(new Date(timestamp));
}

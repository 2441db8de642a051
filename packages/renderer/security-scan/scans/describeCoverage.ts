/*
 * Puts the record of a scan into words: one sentence on what was looked at, and a list of
 * sentences on what was not. Both functions only read their arguments, and parts that the record
 * lacks are left out.
 */
import type { PiiScan, PiiScanRecord } from '@corvane/bridge/security-scan/scans.ts';
import { visibleName } from '@corvane/bridge/visibleText.ts';
import { formatDateTime } from '../../text/formatDateTime.ts';
import { countOr, pluralizeCount } from '../../text/formatNumbers.ts';
import { formatObjectSize } from '../../text/formatObjectSize.ts';

/** What a scan has looked at, in one sentence. */
export function describeCoverage(
  { startedAt, totalObjectsScanned, totalBytesSampled }: PiiScan,
  record: PiiScanRecord,
): string {
  const objects = countOr('no objects', totalObjectsScanned, 'object');
  const place = record.prefix ? ` under “${visibleName(record.prefix)}”` : '';
  // Without content coverage this is 0, and the part about texts is dropped. Otherwise 12 objects
  // under logs/ with 4 texts read as "12 objects under “logs/” looked at, 4 texts read (…)".
  const texts = record.contentCoverage?.contentScanned ?? 0;
  const read = texts
    ? `, ${pluralizeCount(texts, 'text')} read (${formatObjectSize(totalBytesSampled)})`
    : '';
  return `${formatDateTime(startedAt)}: ${objects}${place} looked at${read}.`;
}

/** What a scan could not look at, so that nobody takes its silence for an all-clear. */
export function findGaps(record: PiiScanRecord): string[] {
  const { unreadable = 0, skippedOversize = 0 } = record.contentCoverage ?? {};
  // A condition that does not hold leaves false, 0 or undefined in its place, and the filter keeps
  // only strings: 3 unreadable and 0 oversize give one sentence.
  return [
    record.hasMoreObjects && 'There are more objects than the scan was allowed to look at.',
    unreadable && `${pluralizeCount(unreadable, 'object')} could not be read.`,
    skippedOversize && `${pluralizeCount(skippedOversize, 'object')} larger than the limit were left out.`,
    record.objectAclChecks === 'incomplete' && 'The access rights of some objects could not be read.',
    record.notChecked?.length && `This server does not know: ${record.notChecked.join(', ')}.`,
  ].filter((gap) => typeof gap === 'string');
}

/*
 * Sets two listed versions of an object side by side, field by field, and separately tells whether
 * their ETags match. Each row reads one value from both versions, compares what was read, and only
 * then turns it into text.
 */
import type { VersionRow } from '../../bucket-settings/index.ts';
import { formatExactTime } from '../../text/formatDateTime.ts';
import { formatObjectSize } from '../../text/formatObjectSize.ts';

export interface VersionMetadataRow {
  field: string;
  left: string;
  right: string;
  changed: boolean;
}

/** What the list of versions tells of two of them. */
export function versionMetadataRows(older: VersionRow, newer: VersionRow): VersionMetadataRow[] {
  const row = <Value>(
    field: string,
    read: (version: VersionRow) => Value,
    show: (value: Value) => string,
  ) => {
    const [left, right] = [read(older), read(newer)];
    // The values are compared before formatting: sizes 1536 and 1537 count as changed even if both
    // are shown as 1.50 KB.
    return { field, left: show(left), right: show(right), changed: left !== right };
  };
  return [
    row('Size', ({ size }) => size, formatObjectSize),
    row(
      'ETag',
      ({ eTag = '' }) => eTag.replaceAll('"', ''),
      (eTag) => eTag || '—',
    ),
    row('Last modified', ({ lastModified }) => lastModified, formatExactTime),
    row('Storage class', ({ storageClass }) => storageClass || 'STANDARD', String),
  ];
}

/** Whether S3 has the same checksum for the content of both versions. */
export function sameETag(older: Pick<VersionRow, 'eTag'>, newer: Pick<VersionRow, 'eTag'>): boolean {
  // Two versions without an ETag are not a match, although undefined === undefined.
  return Boolean(older.eTag) && older.eTag === newer.eTag;
}

/*
 * Draws what it is given and loads nothing itself. A bucket without an index gets only an
 * explanation; any other gets its figures, followed by notices about when S3 is read instead. The
 * notice about a prefix can stand beside either of the other two, but those exclude each other,
 * since one needs `fresh` to be false and the other needs it to be true.
 */
import type { InventoryBucketStats, LocalIndexStatus } from '@corvane/bridge/local-index/inventory.ts';
import type { ReactNode } from 'react';
import { formatAge } from '../text/formatAge.ts';
import { formatDateTime } from '../text/formatDateTime.ts';
import { formatCount } from '../text/formatNumbers.ts';
import { formatObjectSize } from '../text/formatObjectSize.ts';
import { Badge, ExactName, InlineNotice } from '../ui/index.ts';

interface Props {
  status: LocalIndexStatus;
  stats: InventoryBucketStats;
}

/** How much the index knows of a bucket, how old that is, and what it is used for now. */
export function IndexedData({ status, stats }: Props) {
  // `stats` is not looked at before this point, so its numbers do not matter for a bucket that is
  // not indexed.
  if (!status.indexed) {
    return (
      <p className="text-muted">
        This bucket is not indexed yet. Once one of its inventory reports has been read in, you find any
        object by a piece of its name without listing the bucket, however many it holds.
      </p>
    );
  }
  // Whether the index is fresh is taken from the status and not worked out from `updatedAt`.
  // Without that time the figure reads "Unknown" and has no badge, but the notices still follow
  // `fresh`.
  const { updatedAt, fresh, changedSince, prefix } = status;
  // The list by storage class needs at least two classes, as a single one would only repeat the
  // totals above it. An index that is both old and changed since shows only the warning about its
  // age.
  return (
    <div className="grid select-text gap-3">
      <dl className="grid grid-cols-[repeat(auto-fit,minmax(9rem,1fr))] gap-3">
        <Figure name="Objects and versions">{formatCount(stats.objectCount)}</Figure>
        <Figure name="Total size">{formatObjectSize(stats.totalBytes)}</Figure>
        <Figure name="As of">
          {updatedAt === undefined ? 'Unknown' : formatDateTime(updatedAt)}
          {updatedAt !== undefined && (
            <Badge variant={fresh ? 'success' : 'warning'} className="ml-2">
              {formatAge(updatedAt)}
            </Badge>
          )}
        </Figure>
      </dl>
      {stats.byStorageClass.length > 1 && (
        <ul aria-label="By storage class" className="flex flex-wrap gap-x-4 gap-y-1 text-muted text-xs">
          {stats.byStorageClass.map(({ storageClass, count, bytes }) => (
            <li key={storageClass}>
              {storageClass}: {formatCount(count)} · {formatObjectSize(bytes)}
            </li>
          ))}
        </ul>
      )}
      {prefix && (
        <InlineNotice variant="info">
          The inventory lists only objects whose keys begin with <ExactName name={prefix} />. Everything else
          is read from S3.
        </InlineNotice>
      )}
      {!fresh && (
        <InlineNotice variant="warning">
          The index is more than a day old. Folders are read from S3 until a newer report is indexed; the
          index can still be searched.
        </InlineNotice>
      )}
      {fresh && changedSince && (
        <InlineNotice variant="info">
          Corvane has changed objects in this bucket since this report was made. Folders are read from S3
          until a newer one is indexed.
        </InlineNotice>
      )}
    </div>
  );
}

/**
 * The `div` keeps a name and its value together as one cell of the grid; HTML allows it as a group
 * within a `dl`.
 */
function Figure({ name, children }: { name: string; children: ReactNode }) {
  return (
    <div>
      <dt className="text-muted text-xs">{name}</dt>
      <dd className="font-medium tabular-nums">{children}</dd>
    </div>
  );
}

import { behind } from './browseFolder.ts';
import type { ReportFile } from './reportFile.ts';

export interface CandidateQuery {
  prefix: string;
  objectSizeGreaterThan?: number | undefined;
  objectSizeLessThan?: number | undefined;
  exceptStorageClasses?: readonly string[] | undefined;
  olderThanDays: number;
  versions: 'current' | 'noncurrent';
  /** In milliseconds since 1970. */
  now?: number | undefined;
}

export interface CandidateAggregate {
  objectCount: number;
  bytes: number;
  billedBytes40K: number;
  billedBytes128K: number;
  byStorageClass: { storageClass: string; objectCount: number; bytes: number }[];
}

const day = 86_400_000;

/** Counts the objects that a lifecycle rule would act on, and what they are billed as. */
export function aggregateCandidates({ sql }: ReportFile, query: CandidateQuery): CandidateAggregate {
  const { prefix, exceptStorageClasses = [], olderThanDays, versions, now = Date.now() } = query;
  const rows = sql.all<{ storageClass: string; objectCount: number } & Record<Sum, number>>`
    SELECT coalesce(nullif(storage_class, ''), 'STANDARD') AS storageClass, count(*) AS objectCount,
      total(size) AS bytes,
      total(max(coalesce(size, 0), 40960)) AS billedBytes40K,
      total(max(coalesce(size, 0), 131072)) AS billedBytes128K
    FROM objects
    WHERE is_delete_marker = 0 AND is_latest = ${versions === 'current' ? 1 : 0}
      AND key >= ${prefix} AND key < ${behind(prefix)}
      AND coalesce(size, 0) > ${finiteOr(query.objectSizeGreaterThan, -1)}
      AND coalesce(size, 0) < ${finiteOr(query.objectSizeLessThan, Number.MAX_VALUE)}
      AND last_modified <= ${now - Math.max(0, olderThanDays) * day}
    GROUP BY 1`;
  const counted = rows.filter(({ storageClass }) => !exceptStorageClasses.includes(storageClass));
  const sum = (name: Sum | 'objectCount') => counted.reduce((total, row) => total + row[name], 0);
  return {
    objectCount: sum('objectCount'),
    bytes: sum('bytes'),
    billedBytes40K: sum('billedBytes40K'),
    billedBytes128K: sum('billedBytes128K'),
    byStorageClass: counted.map(({ storageClass, objectCount, bytes }) => ({
      storageClass,
      objectCount,
      bytes,
    })),
  };
}

type Sum = 'bytes' | 'billedBytes40K' | 'billedBytes128K';

function finiteOr(value: number | undefined, otherwise: number): number {
  return value !== undefined && Number.isFinite(value) ? value : otherwise;
}

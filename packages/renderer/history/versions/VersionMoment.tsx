import type { VersionRow } from '../../bucket-settings/index.ts';
import { formatExactTime } from '../../text/formatDateTime.ts';
import { Badge } from '../../ui/index.ts';

/** When a version or a delete marker was written, and which of the two it is. */
export function VersionMoment({ row: { lastModified, isLatest, isDeleteMarker } }: { row: VersionRow }) {
  return (
    <div className="flex flex-wrap items-center gap-x-1.5 gap-y-0.5">
      <span className="whitespace-nowrap tabular-nums">{formatExactTime(lastModified)}</span>
      {isLatest && <Badge variant="outline">latest</Badge>}
      {isDeleteMarker && <Badge variant="destructive">delete marker</Badge>}
    </div>
  );
}

import { formatCount } from '../../text/formatNumbers.ts';
import { Badge, Progress } from '../../ui/index.ts';
import type { UploadsView } from './uploadRows.ts';

/** How many of the current uploads run, have failed and are done. */
export function UploadCounts({ view: { active, counts } }: { view: UploadsView }) {
  const failed = counts.error + counts.canceled;
  return (
    <span className="flex items-center gap-1.5 tabular-nums">
      {active > 0 && <Badge variant="info">{formatCount(active)} active</Badge>}
      {failed > 0 && <Badge variant="destructive">{formatCount(failed)} failed</Badge>}
      {counts.completed > 0 && <Badge variant="success">{formatCount(counts.completed)} done</Badge>}
    </span>
  );
}

/** How far they are together; nothing when there are none to do. */
export function UploadsProgress({ view, className }: { view: UploadsView; className: string }) {
  const { active, counts, percent } = view;
  if (active + counts.completed === 0) return null;
  return (
    <Progress
      aria-label="Aggregate upload progress"
      value={percent}
      variant={active > 0 ? 'default' : counts.error > 0 ? 'danger' : 'success'}
      className={className}
    />
  );
}

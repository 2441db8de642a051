import { formatCount } from '../../text/formatNumbers.ts';
import { Badge, Progress } from '../../ui/index.ts';
import type { UploadsView } from './uploadRows.ts';

/** How many of the current uploads run, have failed, are paused, were cancelled and are done. */
export function UploadCounts({ view: { active, counts } }: { view: UploadsView }) {
  return (
    <span className="flex items-center gap-1.5 tabular-nums">
      {active > 0 && <Badge variant="info">{formatCount(active)} active</Badge>}
      {counts.error > 0 && <Badge variant="destructive">{formatCount(counts.error)} failed</Badge>}
      {counts.paused > 0 && <Badge variant="warning">{formatCount(counts.paused)} paused</Badge>}
      {counts.completed > 0 && <Badge variant="success">{formatCount(counts.completed)} done</Badge>}
      {counts.canceled > 0 && <Badge variant="warning">{formatCount(counts.canceled)} cancelled</Badge>}
    </span>
  );
}

/** How far they are together; nothing when there are none to do. */
export function UploadsProgress({ view, className }: { view: UploadsView; className: string }) {
  const { active, counts, percent } = view;
  if (active + counts.completed === 0) return null;
  const end = counts.error > 0 ? 'danger' : counts.canceled + counts.paused > 0 ? 'warning' : 'success';
  return (
    <Progress
      aria-label="Aggregate upload progress"
      value={percent}
      variant={active > 0 ? 'default' : end}
      className={className}
    />
  );
}

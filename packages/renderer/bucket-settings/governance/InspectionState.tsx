/*
 * Gives the inspection one status line: a spinner during a read, then three counts. It shows
 * nothing before the first read or after a failed one, whose reason InspectionNotices tells.
 */
import { formatCount } from '../../text/formatNumbers.ts';
import { Spinner } from '../../ui/index.ts';
import type { useInspection } from './useInspection.ts';

/** How far the inspection has come, and how many objects it has found fit. */
export function InspectionState({ inspection }: { inspection: ReturnType<typeof useInspection> }) {
  if (inspection.isFetching) {
    return (
      <p role="status" className="flex items-center gap-1.5 text-muted text-xs">
        <Spinner />
        Inspecting selected objects…
      </p>
    );
  }
  if (!inspection.isSuccess) return null;
  const { objects, failed } = inspection.data;
  // These are part of the ready ones, not a group beside them: with 10 objects inspected, 2 of
  // them not eligible, and 1 failure, the line has 10 ready, 8 copy eligible and 1 failed.
  const eligible = objects.filter((object) => object.eligibleForMetadataRewrite);
  return (
    <p role="status" className="flex gap-3 text-muted text-xs tabular-nums">
      <span>{formatCount(objects.length)} ready</span>
      <span>{formatCount(eligible.length)} copy eligible</span>
      <span className={failed.length ? 'text-danger' : undefined}>
        {formatCount(failed.length)} inspection failures
      </span>
    </p>
  );
}

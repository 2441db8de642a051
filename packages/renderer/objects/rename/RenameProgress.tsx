/*
 * Follows one running rename by its copy events. The latest event that fits both keys is kept as
 * state and drawn as percentage, parts and a bar. Until one arrives, the text depends on the size
 * alone.
 */
import type { CopyProgress } from '@corvane/bridge/objects/browsing.ts';
import { useEffect, useState } from 'react';
import { Progress, Spinner } from '../../ui/index.ts';

/** From here on S3 copies in parts, and tells how far it is. */
const RENAME_MULTIPART_BYTES = 5 * 1024 ** 3;

interface RenameProgressProps {
  sourceKey: string;
  destinationKey: string;
  size: number | undefined;
}

/** How far a rename is that runs now. */
export function RenameProgress({ sourceKey, destinationKey, size = 0 }: RenameProgressProps) {
  const [progress, setProgress] = useState<CopyProgress>();
  useEffect(
    () =>
      api.onCopyProgress((event) => {
        // Both keys must match, as one source can be copied to several destinations.
        if (event.sourceKey === sourceKey && event.destinationKey === destinationKey) setProgress(event);
      }),
    [sourceKey, destinationKey],
  );

  // An unknown size counts as 0 and gets the plain text, while exactly 5 GiB already gets the
  // multipart one.
  const starting = size >= RENAME_MULTIPART_BYTES ? 'Starting multipart rename...' : 'Renaming...';
  return (
    <div role="status" className="grid gap-2 rounded-md border border-line bg-canvas px-3 py-2.5">
      <p className="flex items-center gap-2 font-medium">
        <Spinner className="text-accent" />
        {progress
          ? `Renaming... ${progress.progressPercent.toFixed(0)}% (part ${progress.copiedParts}/${progress.totalParts})`
          : starting}
      </p>
      {progress && <Progress aria-label="Copied" value={progress.progressPercent} />}
      <p className="text-muted text-xs">
        Your original file is still in place. It will only be removed after the copy is fully verified.
      </p>
    </div>
  );
}

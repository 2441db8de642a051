/*
 * Warns of files that changed on both sides, says how to settle them and names them, marking those
 * whose copy in the bucket was deleted.
 */
import type { SyncConflict } from '@corvane/bridge/folder-sync/conflicts.ts';
import { pluralizeCount } from '../../formatNumbers.ts';
import { InlineNotice } from '../../ui/index.ts';
import { FileNames } from '../FileNames.tsx';

/**
 * Bounds the rows handed to FileNames. Of 250 conflicts the first 100 are named, while the title
 * and the total still say 250.
 */
const mostNamed = 100;

/** Files that changed here and in the bucket. */
export function SyncConflicts({ conflicts, name }: { conflicts: readonly SyncConflict[]; name: string }) {
  return (
    <InlineNotice
      variant="warning"
      title={`${pluralizeCount(conflicts.length, 'file')} changed on both sides`}
    >
      <div className="grid gap-2 text-ink">
        <p>
          Nothing was overwritten. To have both in the bucket, rename yours in the folder; to replace the
          other one, delete it from the bucket and sync again.
        </p>
        <FileNames
          label={`Conflicts of ${name}`}
          files={conflicts.slice(0, mostNamed).map(({ relPath, kind }) => ({
            name: relPath,
            note: kind === 'remote-deleted' && 'deleted from the bucket',
          }))}
          total={conflicts.length}
        />
      </div>
    </InlineNotice>
  );
}

/*
 * Draws the buttons for one entry of an object's history and picks them by what the entry is. A
 * delete marker gets a single button that asks to remove it; a version gets download, restore and
 * permanent delete, except that the latest one has an empty spacer where restore would stand.
 * Restore and removal hand the whole row back to `actions`, while the download is addressed by
 * bucket, key and version id.
 */
import { visibleName } from '@corvane/bridge/visibleText.ts';
import { RotateCcw, Trash2, Undo2 } from 'lucide-react';
import type { VersionActions, VersionRow } from '../../bucket-settings/index.ts';
import { RowButton } from '../../ui/index.ts';
import { DownloadVersionButton } from './DownloadVersionButton.tsx';

interface Props {
  bucketName: string;
  row: VersionRow;
  actions: VersionActions;
}

/** What can be done with a version or a delete marker. In a list, those of all rows stand below each other. */
export function VersionButtons({ bucketName, row, actions }: Props) {
  const { key, versionId, isDeleteMarker, isLatest } = row;
  const { isBlocked, restore, askToRemove, bringsBack } = actions;
  // Only for the labels: the download takes the raw `versionId`, since the visible form can differ
  // from it.
  const id = visibleName(versionId);
  return (
    <div className="flex justify-end">
      {isDeleteMarker ? (
        <RowButton
          label={`Remove delete marker ${id}`}
          hint={bringsBack(row) ? 'Remove delete marker (un-delete object)' : 'Remove delete marker'}
          icon={Undo2}
          isBlocked={isBlocked}
          onClick={() => askToRemove(row)}
        />
      ) : (
        <>
          <DownloadVersionButton version={{ bucketName, key, versionId }} label={`Download version ${id}`} />
          {isLatest ? (
            <span className="size-compact" />
          ) : (
            <RowButton
              label={`Restore version ${id}`}
              hint="Restore this version (creates a new latest)"
              icon={RotateCcw}
              isBlocked={isBlocked}
              onClick={() => restore(row)}
            />
          )}
          <RowButton
            label={`Permanently delete version ${id}`}
            hint="Permanently delete this version"
            icon={Trash2}
            isBlocked={isBlocked}
            onClick={() => askToRemove(row)}
          />
        </>
      )}
    </div>
  );
}

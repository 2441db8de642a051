import { visibleName } from '@corvane/bridge/visibleText.ts';
import { Download, RotateCcw, Trash2, Undo2 } from 'lucide-react';
import type { VersionActions, VersionRow } from '../../bucket-settings/index.ts';
import { useDownloadObject, useDownloadProgress, useIsDownloading } from '../../transfers/index.ts';
import { RowButton } from '../../ui/index.ts';

export type VersionRowActions = Pick<VersionActions, 'isBlocked' | 'restore' | 'askToDelete' | 'bringsBack'>;

interface Props {
  bucketName: string;
  row: VersionRow;
  actions: VersionRowActions;
}

/** What can be done with a version or a delete marker. In a list, those of all rows stand below each other. */
export function VersionButtons({ bucketName, row, actions }: Props) {
  const { key, versionId, isDeleteMarker, isLatest } = row;
  const id = visibleName(versionId);
  const version = { bucketName, key, versionId };
  const download = useDownloadObject();
  const isDownloading = useIsDownloading(version);
  const progress = useDownloadProgress(version);
  const { isBlocked } = actions;
  /** They stay in reach of the keyboard while something runs. */
  const change = (act: (row: VersionRow) => void) => ({
    'aria-disabled': isBlocked || undefined,
    onClick: () => isBlocked || act(row),
  });
  return (
    <div className="flex justify-end">
      {isDeleteMarker ? (
        <RowButton
          label={`Remove delete marker ${id}`}
          hint={actions.bringsBack(row) ? 'Remove delete marker (un-delete object)' : 'Remove delete marker'}
          icon={Undo2}
          {...change(actions.askToDelete)}
        />
      ) : (
        <>
          <RowButton
            label={`Download version ${id}`}
            hint={isDownloading ? progress.text : 'Download this version'}
            icon={Download}
            isBusy={isDownloading}
            onClick={() => download(version)}
          />
          {isLatest ? (
            <span className="size-compact" />
          ) : (
            <RowButton
              label={`Restore version ${id}`}
              hint="Restore this version (creates a new latest)"
              icon={RotateCcw}
              {...change(actions.restore)}
            />
          )}
          <RowButton
            label={`Permanently delete version ${id}`}
            hint="Permanently delete this version"
            icon={Trash2}
            {...change(actions.askToDelete)}
          />
        </>
      )}
    </div>
  );
}

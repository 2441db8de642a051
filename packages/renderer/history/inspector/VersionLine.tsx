import type { VersionPage } from '@corvane/bridge/bucket-settings/versions.ts';
import { visibleName } from '@corvane/bridge/visibleText.ts';
import { Download, RotateCcw, Trash2, Undo2 } from 'lucide-react';
import { hidesObject, type VersionRow } from '../../bucket-settings/index.ts';
import { formatExactTime } from '../../formatDateTime.ts';
import { formatObjectSize } from '../../formatObjectSize.ts';
import { useDownloadObject, useDownloadProgress, useIsDownloading } from '../../transfers/index.ts';
import { Badge, RowButton } from '../../ui/index.ts';

interface Props {
  bucketName: string;
  row: VersionRow;
  /** Where it is listed with its neighbours. */
  page: VersionPage;
  /** It can only be downloaded just now. */
  isBlocked: boolean;
  onRestore: (row: VersionRow) => void;
  onDelete: (row: VersionRow) => void;
}

/** A version or a delete marker: when it was written, and what can be done with it. */
export function VersionLine({ bucketName, row, page, isBlocked, onRestore, onDelete }: Props) {
  const { key, versionId, lastModified, size, isLatest, isDeleteMarker } = row;
  const id = visibleName(versionId);
  return (
    <li className="py-1.5 text-xs first:pt-0">
      <div className="flex flex-wrap items-center gap-x-1.5 gap-y-0.5">
        <span className="tabular-nums">{lastModified ? formatExactTime(lastModified) : '—'}</span>
        {isLatest && <Badge variant="secondary">latest</Badge>}
        {isDeleteMarker && <Badge variant="destructive">delete marker</Badge>}
      </div>
      <div className="flex flex-wrap items-center text-muted">
        <span title={id} className="min-w-0 max-w-max grow basis-16 truncate font-mono text-code">
          {id}
        </span>
        {size !== undefined && <span className="ml-1.5 shrink-0 tabular-nums">{formatObjectSize(size)}</span>}
        <div className="ml-auto flex shrink-0 pl-1">
          {!isDeleteMarker && <DownloadButton version={{ bucketName, key, versionId }} />}
          {!isDeleteMarker && !isLatest && (
            <RowButton
              label={`Restore version ${id}`}
              hint="Restore this version (creates a new latest)"
              icon={RotateCcw}
              disabled={isBlocked}
              onClick={() => onRestore(row)}
            />
          )}
          <RowButton
            {...(isDeleteMarker
              ? {
                  label: `Remove delete marker ${id}`,
                  hint: `Remove delete marker${hidesObject(page, row) ? ' (un-delete object)' : ''}`,
                  icon: Undo2,
                }
              : {
                  label: `Permanently delete version ${id}`,
                  hint: 'Permanently delete this version',
                  icon: Trash2,
                })}
            disabled={isBlocked}
            onClick={() => onDelete(row)}
          />
        </div>
      </div>
    </li>
  );
}

function DownloadButton({
  version,
}: {
  version: Parameters<typeof useIsDownloading>[0] & { versionId: string };
}) {
  const download = useDownloadObject();
  const isDownloading = useIsDownloading(version);
  const { text } = useDownloadProgress(version.key, version.versionId);
  return (
    <RowButton
      label={`Download version ${visibleName(version.versionId)}`}
      hint={isDownloading ? text : 'Download this version'}
      icon={Download}
      disabled={isDownloading}
      onClick={() => void download(version)}
    />
  );
}

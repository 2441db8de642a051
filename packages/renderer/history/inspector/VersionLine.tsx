import { visibleName } from '@corvane/bridge/visibleText.ts';
import type { VersionActions, VersionRow } from '../../bucket-settings/index.ts';
import { formatObjectSize } from '../../text/formatObjectSize.ts';
import { VersionButtons } from '../versions/VersionButtons.tsx';
import { VersionMoment } from '../versions/VersionMoment.tsx';

interface Props {
  bucketName: string;
  row: VersionRow;
  actions: VersionActions;
}

/** A version or a delete marker: when it was written, and what can be done with it. */
export function VersionLine({ bucketName, row, actions }: Props) {
  const { versionId, size } = row;
  const id = visibleName(versionId);
  return (
    <li className="py-1.5 text-xs first:pt-0">
      <VersionMoment row={row} />
      {/* Where the pane is very narrow, the buttons go below. */}
      <div className="flex flex-wrap items-center text-muted">
        <span title={id} className="min-w-0 max-w-max grow basis-16 truncate font-mono text-code">
          {id}
        </span>
        {size !== undefined && <span className="ml-1.5 shrink-0 tabular-nums">{formatObjectSize(size)}</span>}
        <div className="ml-auto shrink-0 pl-1">
          <VersionButtons bucketName={bucketName} row={row} actions={actions} />
        </div>
      </div>
    </li>
  );
}

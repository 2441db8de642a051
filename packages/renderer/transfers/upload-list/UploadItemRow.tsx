/*
 * Draws one upload as a single grid line, from its file icon to its buttons. `UploadItemRow`
 * passes the row to `UploadState`, `StatusLabel` and `Buttons`, which each work out from it what
 * to show; clicks go to `actions` with the upload's id, and nothing here changes the row itself.
 * `isSizeUnknown` keeps both the bar and the label from claiming a percentage that nobody knows.
 * `rowLook` fixes the columns, so a change in the number of cells has to be made there too.
 */
import { isWebAddress } from '@corvane/bridge/transfers/shownAddress.ts';
import { visibleName, visibleText } from '@corvane/bridge/visibleText.ts';
import {
  CircleCheck,
  CirclePause,
  CircleX,
  Clock,
  Equal,
  type LucideIcon,
  Pause,
  Play,
  RotateCcw,
  ShieldCheck,
  X,
} from 'lucide-react';
import { memo, type Ref } from 'react';
import { fileKindForKey, fileKindIcons } from '../../text/fileKind.ts';
import { ItemName, mergeClassNames, Progress, RowButton, Spinner } from '../../ui/index.ts';
import { describePace, describeSource, describeTarget, describeUpload } from './describeUpload.ts';
import { formatUploadBytes } from './uploadFormats.ts';
import { isActive, type UploadRow, type UploadStatus } from './uploadRow.ts';
import type { UploadActions } from './useUploadActions.tsx';

interface Props {
  id: number;
  row: UploadRow;
  actions: UploadActions;
  /** Its place in the whole list, from 1. */
  position: number;
  /**
   * UploadItems sets it on the first drawn line only, to measure that line.
   */
  rowRef?: Ref<HTMLLIElement> | undefined;
}

/** One upload, in one line. It is drawn again only when there is news of it. */
export const UploadItemRow = memo(function UploadItemRow({ id, row, actions, position, rowRef }: Props) {
  const { s3Key, fileName, status, checksumVerified, checksumCRC32 } = row;
  // A total that is not known is 0, and the bytes sent so far take its place: 500 bytes of an
  // unknown total show as 500 Bytes. With both at 0 no size is drawn.
  const size = row.totalBytes || row.transferredBytes;
  const Icon = fileKindIcons[fileKindForKey(s3Key, false)];
  // The name's button spreads an `after:inset-0` layer over the whole line, which is `relative`
  // for that reason. The checksum badge and the box of buttons are `relative` as well and come
  // later, so they lie above that layer and still get the pointer. An `aria-setsize` of -1 tells
  // assistive technology that the size of the set is not known.
  return (
    <li ref={rowRef} aria-setsize={-1} aria-posinset={position} data-status={status} className={rowLook}>
      <Icon aria-hidden className="size-4 text-muted" />
      <div className="flex min-w-0 items-center gap-2">
        {/* It takes the clicks of the whole row. */}
        <button
          type="button"
          title={visibleText(titleOf(row))}
          onClick={() => actions.show(id)}
          className="min-w-0 text-left font-medium outline-none after:absolute after:inset-0 after:rounded-md focus-visible:after:outline-2 focus-visible:after:outline-accent focus-visible:after:-outline-offset-2"
        >
          <ItemName name={fileName} />
        </button>
        {size > 0 && (
          <span className="shrink-0 text-muted text-xs tabular-nums @max-3xl:hidden">
            {formatUploadBytes(size)}
          </span>
        )}
        <span className="min-w-0 shrink-9999 truncate text-muted text-xs empty:hidden @max-3xl:hidden">
          {visibleName(describeSource(row))}
        </span>
        {status === 'completed' && checksumVerified && (
          <ShieldCheck
            role="img"
            aria-label="Checksum verified"
            className="relative size-3.5 shrink-0 text-success"
          >
            <title>{`Checksum verified${checksumCRC32 ? `: ${checksumCRC32}` : ''}`}</title>
          </ShieldCheck>
        )}
      </div>
      <p className="truncate text-muted text-xs @max-5xl:hidden">
        {row.bucketName && visibleText(describeTarget(row).text)}
      </p>
      <UploadState row={row} />
      <StatusLabel row={row} />
      <div className="relative flex">
        <Buttons id={id} row={row} actions={actions} />
      </div>
    </li>
  );
});

/** The whole of what a line may have to shorten. */
function titleOf(row: UploadRow): string {
  const target = row.bucketName && describeTarget(row).title;
  const source = isWebAddress(row.filePath) && `From: ${row.filePath}`;
  // Parts that do not apply are falsy and drop out before the join. A failed upload from disk
  // gives three lines: its key, its target and its error.
  return [row.s3Key, source, target, row.status === 'error' && describeUpload(row)]
    .filter(Boolean)
    .join('\n');
}

/** Whether nobody knows how far it is, as some servers do not say how large their file is. */
const isSizeUnknown = ({ status, totalBytes }: UploadRow) => status === 'uploading' && totalBytes === 0;

/** How far it is, and what it is doing. */
function UploadState({ row }: { row: UploadRow }) {
  const { status, progressPercent } = row;
  // An estimate pulses and fills at least 4 percent of the bar, so that an upload at 0 is still
  // seen to be alive. A known percentage is drawn as it is.
  const isEstimate = row.isPseudoProgress || isSizeUnknown(row);
  const text = visibleText(describeUpload(row));
  const showsBar = isActive(row) || status === 'completed';
  return (
    <div className="flex min-w-0 items-center gap-3 text-muted text-xs tabular-nums">
      {showsBar && (
        <Progress
          aria-label={`Upload of ${row.fileName}`}
          value={status === 'completed' ? 100 : isEstimate ? Math.max(4, progressPercent) : progressPercent}
          variant={status === 'completed' ? 'success' : 'default'}
          className="h-1 w-1/4 shrink-0"
          {...(isEstimate && { indicatorClassName: 'animate-pulse' })}
        />
      )}
      <span className={mergeClassNames('min-w-0 flex-1 truncate', status === 'error' && 'text-danger')}>
        {text}
      </span>
      <span className="shrink-0 @max-3xl:hidden">{describePace(row, Date.now())}</span>
    </div>
  );
}

/**
 * The `Record` type demands an entry for each status. One without an icon gets the spinner in
 * `StatusLabel`.
 */
const labels: Record<UploadStatus, { text: string; colour: string; icon: LucideIcon | undefined }> = {
  pending: { text: 'Pending', colour: 'text-muted', icon: Clock },
  uploading: { text: '', colour: 'text-info', icon: undefined },
  completed: { text: 'Done', colour: 'text-success', icon: CircleCheck },
  skipped: { text: 'Kept', colour: 'text-muted', icon: Equal },
  error: { text: 'Failed', colour: 'text-danger', icon: CircleX },
  canceled: { text: 'Canceled', colour: 'text-warning', icon: CircleX },
  paused: { text: 'Paused', colour: 'text-warning', icon: CirclePause },
};

function StatusLabel({ row }: { row: UploadRow }) {
  // `waitsFor` wins over the text of the status. The percentage is the last resort, rounded to a
  // whole number, and is left out while the size is unknown.
  const { text, colour, icon: Icon } = labels[row.status];
  return (
    <span className={`flex items-center gap-1.5 font-medium text-xs tabular-nums ${colour}`}>
      {Icon ? <Icon aria-hidden className="size-3.5" /> : <Spinner className="size-3.5" />}
      {(row.waitsFor ? 'Waiting' : text) || (!isSizeUnknown(row) && `${row.progressPercent.toFixed(0)}%`)}
    </span>
  );
}

/** One button stops and starts the upload, so that the keyboard stays on it. */
function Buttons({ id, row, actions }: Pick<Props, 'id' | 'row' | 'actions'>) {
  const { status, fileName, bucketName, filePath } = row;
  const runs = isActive(row);
  const isPaused = status === 'paused';
  // A paused upload with `waitsFor` set gets no restart button, though it can still be cancelled.
  // Without a `filePath` there is no source to send again, so the button is left out then as well.
  const canRestart = ((isPaused && !row.waitsFor) || status === 'error' || status === 'canceled') && filePath;
  // Pausing and cancelling address an upload by its bucket, so a row without one gets no buttons.
  if (!bucketName) return null;
  // Pausing and restarting share one `RowButton` in one place, so React keeps its element and the
  // focus on it. Two separate conditional buttons would be swapped for each other, and the focus
  // lost.
  return (
    <>
      {(runs || canRestart) && (
        <RowButton
          label={`${runs ? 'Pause' : 'Retry upload'} ${fileName}`}
          hint={runs ? 'Pause' : isPaused ? 'Resume upload' : 'Retry upload'}
          icon={runs ? Pause : isPaused ? Play : RotateCcw}
          onClick={() => (runs ? actions.pause(id) : actions.retry(id))}
        />
      )}
      {(runs || isPaused) && (
        <RowButton label={`Cancel ${fileName}`} hint="Cancel" icon={X} onClick={() => actions.cancel(id)} />
      )}
    </>
  );
}

/** The columns of the list, for its other lines too. Each line is as low as its buttons. */
export const rowLook = [
  'relative grid h-compact items-center gap-x-3 rounded-md px-3 hover:bg-hover',
  'grid-cols-[1rem_minmax(0,3fr)_minmax(0,2fr)_minmax(0,4fr)_4.5rem_3.5rem]',
  '@max-5xl:grid-cols-[1rem_minmax(0,2fr)_minmax(0,3fr)_4.5rem_3.5rem]',
  '@max-3xl:grid-cols-[1rem_minmax(0,1fr)_minmax(0,1fr)_4.5rem_3.5rem]',
].join(' ');

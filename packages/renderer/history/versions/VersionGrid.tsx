/*
 * Lays out an object's history as a table with one memoized row for each entry. The selection
 * belongs to the caller: ids come in through `picked`, each row learns only whether its own id is
 * among them, and a click on its checkbox goes back out through `onPick`. The buttons at the end
 * of a row get `actions` unchanged. `useSteady` and `useGridKeys` add a callback with a lasting
 * identity and movement by arrow keys.
 */
import { visibleName } from '@corvane/bridge/visibleText.ts';
import { memo } from 'react';
import type { VersionActions, VersionRow } from '../../bucket-settings/index.ts';
import { useSteady } from '../../hooks/useSteady.ts';
import { formatObjectSize } from '../../text/formatObjectSize.ts';
import {
  Checkbox,
  HintArea,
  Table,
  TableBody,
  TableCell,
  TableHead,
  TableHeader,
  TableRow,
} from '../../ui/index.ts';
import { useGridKeys } from './useGridKeys.ts';
import { VersionButtons } from './VersionButtons.tsx';
import { VersionMoment } from './VersionMoment.tsx';

interface Props {
  bucketName: string;
  /**
   * Drawn in the order given, without sorting here. `versionId` serves as the React key, so no two
   * rows may share one.
   */
  rows: readonly VersionRow[];
  /** The ids of the versions that are to be compared. */
  picked: readonly string[];
  /** Missing where there are no two versions. */
  onPick: ((row: VersionRow) => void) | undefined;
  /**
   * Goes to each row as it is, so a new object here draws all rows anew, even if its functions do
   * the same.
   */
  actions: VersionActions;
}

/** The history of an object, the newest entry first. */
export function VersionGrid({ bucketName, rows, picked, onPick, actions }: Props) {
  // An inline arrow passed straight to the rows would be new on each drawing and defeat their
  // `memo`. The steady one looks up the latest `onPick` when it is called.
  const { pick } = useSteady({ pick: (row: VersionRow) => onPick?.(row) });
  const keys = useGridKeys();
  // `pick` is always defined, so the rows get `onPick && pick`: header and rows then leave out the
  // compare column together.
  return (
    <HintArea className="min-h-0 flex-1 overflow-y-auto border-line border-t pr-3 pb-2 pl-5 [scrollbar-gutter:stable]">
      <Table
        aria-label="Object versions"
        className="table-fixed outline-none [--spacing-row:var(--spacing-row-dense)]"
        {...keys}
      >
        <TableHeader className="sticky top-0 z-10 bg-floating">
          <TableRow>
            {onPick && (
              <TableHead className="w-9 pr-0">
                <span className="sr-only">Compare</span>
              </TableHead>
            )}
            <TableHead className="w-84">Last modified</TableHead>
            <TableHead>Version ID</TableHead>
            <TableHead className="w-40">Storage class</TableHead>
            <TableHead className="w-24 text-right">Size</TableHead>
            <TableHead className="w-27">
              <span className="sr-only">Actions</span>
            </TableHead>
          </TableRow>
        </TableHeader>
        <TableBody>
          {rows.map((row) => (
            <VersionGridRow
              key={row.versionId}
              row={row}
              isPicked={picked.includes(row.versionId)}
              bucketName={bucketName}
              onPick={onPick && pick}
              actions={actions}
            />
          ))}
        </TableBody>
      </Table>
    </HintArea>
  );
}

/**
 * `picked` is narrowed to a boolean so that a change of selection reaches few rows. Going from [a,
 * b] to [b, c] flips `isPicked` for a and c only; b and the others keep equal props and are
 * skipped.
 */
interface RowProps extends Omit<Props, 'rows' | 'picked'> {
  row: VersionRow;
  isPicked: boolean;
}

/** There can be thousands of rows: one is drawn anew only when something of it changes. */
const VersionGridRow = memo(function VersionGridRow({
  bucketName,
  row,
  isPicked,
  onPick,
  actions,
}: RowProps) {
  // `size` is tested against undefined further down, so a version of 0 bytes still shows its size
  // and only a missing one leaves the cell empty.
  const { versionId, isDeleteMarker, storageClass, size } = row;
  const id = visibleName(versionId);
  // `aria-disabled` on a marker's checkbox announces the state but does not by itself stop a
  // click; `toggleCompareSelection` returns the selection unchanged for a marker.
  return (
    <TableRow
      data-state={isPicked ? 'selected' : undefined}
      className={isDeleteMarker ? 'text-muted' : undefined}
    >
      {onPick && (
        <TableCell className="pr-0">
          <Checkbox
            checked={isPicked}
            aria-disabled={isDeleteMarker || undefined}
            aria-label={
              isDeleteMarker ? `Delete marker ${id} cannot be compared` : `Select version ${id} for compare`
            }
            data-hint={isDeleteMarker ? 'Delete markers have no content to compare' : 'Compare this version'}
            className="relative block aria-disabled:cursor-not-allowed aria-disabled:opacity-40"
            onCheckedChange={() => onPick(row)}
          />
        </TableCell>
      )}
      <TableCell role="rowheader">
        <VersionMoment row={row} />
      </TableCell>
      <TableCell title={id} className="select-text truncate font-mono text-code text-muted">
        {id}
      </TableCell>
      <TableCell title={storageClass} className="truncate text-muted text-xs">
        {storageClass}
      </TableCell>
      <TableCell className="text-right tabular-nums">
        {size !== undefined && formatObjectSize(size)}
      </TableCell>
      <TableCell className="pl-0">
        <VersionButtons bucketName={bucketName} row={row} actions={actions} />
      </TableCell>
    </TableRow>
  );
});

/*
 * Lays out a page of versions and delete markers as one table, versions first and markers after
 * them, not merged by time. VersionTable picks the buttons for an entry and takes their handlers
 * from the actions it is given; HistoryRow draws the cells that both kinds share. Nothing is kept
 * in state here, so what a row shows follows from the page and the actions alone.
 */
import type { DeleteMarker, VersionPage } from '@corvane/bridge/bucket-settings/versions.ts';
import { visibleName } from '@corvane/bridge/visibleText.ts';
import { RotateCcw, Trash2, Undo2 } from 'lucide-react';
import type { ReactNode } from 'react';
import { formatExactTime } from '../../text/formatDateTime.ts';
import { formatObjectSize } from '../../text/formatObjectSize.ts';
import {
  Badge,
  HintArea,
  ItemName,
  KeyName,
  RowButton,
  Table,
  TableBody,
  TableCell,
  TableHead,
  TableHeader,
  TableRow,
} from '../../ui/index.ts';
import type { VersionActions } from './useVersionActions.tsx';

interface Props {
  page: VersionPage;
  actions: VersionActions;
}

/** The versions of a page, and below them the delete markers, each with what can be done about it. */
export function VersionTable({ page, actions }: Props) {
  // Deleting a version goes through askToRemove, which opens a question first, while removing a
  // marker calls remove at once. The marker is passed on with isDeleteMarker set, because the
  // removal reads that flag to leave out the eTag and to choose its notice. Restoring is offered
  // just for versions that are not the latest. Row keys join version ID and object key, since S3
  // uses the ID "null" for objects written without versioning, so an ID alone can repeat within a
  // page.
  const { isBlocked, restore, remove, askToRemove, bringsBack } = actions;
  return (
    <HintArea tabIndex={-1} className="outline-none">
      <Table aria-label="Object versions" className="table-fixed [--spacing-row:var(--spacing-row-dense)]">
        {/* The dialog scrolls, and has this much room above its content. */}
        <TableHeader className="sticky -top-4 z-10 bg-floating">
          <TableRow>
            <TableHead>Key</TableHead>
            <TableHead className="w-32">Version ID</TableHead>
            <TableHead className="w-48">Last Modified</TableHead>
            <TableHead className="w-24 text-right">Size</TableHead>
            <TableHead className="w-18">Latest</TableHead>
            <TableHead className="w-22 text-right">Actions</TableHead>
          </TableRow>
        </TableHeader>
        <TableBody>
          {page.versions.map((version) => (
            <HistoryRow
              key={`${version.versionId} ${version.key}`}
              entry={version}
              size={version.size}
              latest={version.isLatest ? <Badge variant="secondary">Latest</Badge> : 'No'}
            >
              {!version.isLatest && (
                <RowButton
                  label="Restore this version"
                  icon={RotateCcw}
                  isBlocked={isBlocked}
                  onClick={() => restore(version)}
                />
              )}
              <RowButton
                label="Delete this version"
                icon={Trash2}
                isBlocked={isBlocked}
                onClick={() => askToRemove(version)}
              />
            </HistoryRow>
          ))}
          {page.deleteMarkers.map((marker) => (
            <HistoryRow
              key={`${marker.versionId} ${marker.key}`}
              entry={marker}
              badge={<Badge variant="destructive">Delete Marker</Badge>}
              latest={marker.isLatest && <Badge variant="outline">Latest</Badge>}
            >
              <RowButton
                label="Remove delete marker"
                hint={bringsBack(marker) ? 'Remove delete marker: brings the object back' : undefined}
                icon={Undo2}
                isBlocked={isBlocked}
                onClick={() => remove({ ...marker, isDeleteMarker: true })}
              />
            </HistoryRow>
          ))}
        </TableBody>
      </Table>
    </HintArea>
  );
}

interface HistoryRowProps {
  /**
   * Versions are passed here as well, so a row can rely just on the fields that both kinds have;
   * size comes separately.
   */
  entry: DeleteMarker;
  badge?: ReactNode;
  /**
   * Left out for delete markers, which hold no data.
   */
  size?: number | undefined;
  /**
   * A version that is not the latest shows "No"; a marker that is not the latest passes false,
   * which React renders as an empty cell.
   */
  latest: ReactNode;
  /** What can be done about it. */
  children: ReactNode;
}

/**
 * The badge also decides the look: a row that has one, which here means a delete marker, is muted
 * as a whole.
 */
function HistoryRow({ entry, badge, size, latest, children }: HistoryRowProps) {
  // Key and version ID fall back to an empty string because the cells need text; a missing date is
  // left for formatExactTime to handle.
  const { key = '', versionId = '', lastModified } = entry;
  return (
    <TableRow className={badge ? 'text-muted' : undefined}>
      <TableCell title={visibleName(key)}>
        <div className="flex items-center">
          <KeyName name={key} />
          {badge && <span className="ml-2 flex">{badge}</span>}
        </div>
      </TableCell>
      <TableCell title={visibleName(versionId)} className="font-mono text-code">
        <ItemName name={versionId} />
      </TableCell>
      <TableCell className="tabular-nums">{formatExactTime(lastModified)}</TableCell>
      <TableCell className="text-right tabular-nums">{formatObjectSize(size)}</TableCell>
      <TableCell className="text-muted">{latest}</TableCell>
      <TableCell>
        <div className="flex justify-end">{children}</div>
      </TableCell>
    </TableRow>
  );
}

/*
 * Draws one upload as a table row, with a box to select it and a button to abort it. The row keeps
 * no state: both controls hand the upload back to the parent, which decides what follows.
 * Ownership is settled first and shapes nearly everything else, since an owned upload gets a
 * badge, dashes in place of its figures, and controls that are blocked.
 */
import type { ParkedUpload } from '@corvane/bridge/cost/multipartWaste.ts';
import { visibleName } from '@corvane/bridge/visibleText.ts';
import { RefreshCw, Trash2, Upload } from 'lucide-react';
import { memo, type Ref } from 'react';
import { formatCount } from '../../text/formatNumbers.ts';
import {
  Badge,
  KeyName,
  mergeClassNames,
  RowButton,
  SelectBox,
  TableCell,
  TableRow,
} from '../../ui/index.ts';
import { formatMonthlyUsd, formatParkedBytes, formatUploadAge } from './formatParked.ts';
import { ageOf, oldAge } from './parkedUploads.ts';

interface Props {
  upload: ParkedUpload;
  /**
   * Set on the first row drawn only, whose height the table measures; the others get undefined.
   */
  rowRef: Ref<HTMLTableRowElement> | undefined;
  isSelected: boolean;
  /** Nothing can be aborted at the moment. */
  isHeld: boolean;
  /**
   * Has to agree with the table's head, which leaves out its cost column on the same condition;
   * otherwise the later cells would stand under the wrong headings.
   */
  hasPrices: boolean;
  /**
   * Takes the upload, so the parent can give the same function to every row instead of a new one
   * for each, which would defeat `memo`.
   */
  onToggle: (upload: ParkedUpload) => void;
  onAbort: (upload: ParkedUpload) => void;
}

/** One unfinished upload. What Corvane itself needs can only be cancelled where it runs. */
export const ParkedUploadRow = memo(function ParkedUploadRow(props: Props) {
  const { upload, rowRef, isSelected, isHeld, hasPrices, onToggle, onAbort } = props;
  const { key, uploadId, ownedByThisApp: isOwned, partsCount } = upload;
  // Only colours the age. At 7 days it warns, at 6 it does not; an unknown age counts as -1 and
  // never warns, nor does an owned upload.
  const isOld = !isOwned && ageOf(upload) >= oldAge;
  // Hides parts, size and cost of an owned upload, so that a size of 0 is not shown as "0 B" for
  // something still running. Age and storage class stay visible.
  const known = (text: string) => (isOwned ? '—' : text);
  return (
    <TableRow ref={rowRef} aria-selected={isSelected} className="*:h-13">
      <TableCell className="px-1">
        <SelectBox
          label={
            isOwned
              ? 'In-progress upload — protected from bulk abort'
              : `Select upload for bulk abort: ${visibleName(key)}`
          }
          isSelected={isSelected}
          disabled={isOwned || isHeld}
          onToggle={() => onToggle(upload)}
        />
      </TableCell>
      <TableCell title={visibleName(key)}>
        <div className="flex items-center gap-2">
          {isOwned && <OwnedBadge source={upload.ownedSource} />}
          <span className="flex min-w-0 font-mono text-code">
            <KeyName name={key} />
          </span>
        </div>
        <div className="truncate text-muted text-xs">Upload ID: {uploadId}</div>
      </TableCell>
      <TableCell className={mergeClassNames('whitespace-nowrap', isOld && 'text-warning')}>
        {formatUploadAge(upload.ageDays)}
      </TableCell>
      <TableCell className="text-right tabular-nums">
        {known(partsCount === undefined ? '—' : formatCount(partsCount))}
        {upload.partsTruncated && <span title="More parts not scanned">+</span>}
      </TableCell>
      <TableCell className="whitespace-nowrap text-right tabular-nums">
        {known(formatParkedBytes(upload.bytesParked))}
      </TableCell>
      {hasPrices && (
        <TableCell className="text-right tabular-nums">
          {known(formatMonthlyUsd(upload.monthlyCostUSD))}
        </TableCell>
      )}
      <TableCell className="truncate text-muted text-xs">{upload.storageClass}</TableCell>
      <TableCell className="text-center">
        <RowButton
          icon={Trash2}
          label={
            isOwned
              ? 'Cancel this upload where it runs — aborting it here would make it fail'
              : `Abort multipart upload ${visibleName(key)} (${uploadId})`
          }
          isBlocked={isOwned || isHeld}
          onClick={() => onAbort(upload)}
        />
      </TableCell>
    </TableRow>
  );
});

function OwnedBadge({ source }: { source: ParkedUpload['ownedSource'] }) {
  // Everything but 'folderSync' is sent to Transfers, including an upload whose source is
  // undefined.
  const [Icon, place] = source === 'folderSync' ? [RefreshCw, 'Folder Sync'] : [Upload, 'Transfers'];
  return (
    <Badge variant="info" title={`In progress in Corvane — cancel it in ${place}`}>
      <Icon aria-hidden className="size-3" />
      In progress
    </Badge>
  );
}

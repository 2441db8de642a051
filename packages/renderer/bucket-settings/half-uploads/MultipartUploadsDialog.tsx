/*
 * Reads the unfinished uploads of one bucket while the dialog is open, lists them, and lets the
 * user end one, the selected ones or all from a given age on. Each of these, like the lifecycle
 * rule, first becomes an `action` in the dialog's state; it runs only when the user confirms it.
 * The selection lives in the outer component, so that it can be emptied after a run, while sort
 * order and typed days belong to the list. Uploads that Corvane itself owns are filtered out
 * before any targets for many uploads are built.
 */
import type { ParkedUpload, ParkedUploads, UploadTarget } from '@corvane/bridge/cost/multipartWaste.ts';
import { visibleName } from '@corvane/bridge/visibleText.ts';
import { CircleCheck, RefreshCw, Split } from 'lucide-react';
import { useCallback, useMemo, useState } from 'react';
import { dataOf } from '../../requests/index.ts';
import { formatCount } from '../../text/formatNumbers.ts';
import { Button, DialogBody, PageState, WorkDialog } from '../../ui/index.ts';
import type { ToolDialogProps } from '../../window/index.ts';
import { ReadOnlyReason, useReadOnlyProfileGuard } from '../../workbench/index.ts';
import { ReadFailure, RereadFailure } from '../ReadFailure.tsx';
import { AutoAbortBox } from './AutoAbortBox.tsx';
import { ConfirmUploadAction } from './ConfirmUploadAction.tsx';
import { DaysField } from './DaysField.tsx';
import { InsightCards } from './InsightCards.tsx';
import { ParkedUploadsTable } from './ParkedUploadsTable.tsx';
import { ageOf, idOf, oldAge, readDays, type SortColumn, sortUploads } from './parkedUploads.ts';
import { ScanNotices } from './ScanNotices.tsx';
import { useParkedUploads } from './useParkedUploads.ts';
import { type UploadAction, useUploadActions } from './useUploadActions.ts';

type Props = Pick<ToolDialogProps, 'isOpen' | 'onOpenChange' | 'bucketName'>;

/** Shows the uploads to a bucket that nobody has finished, with what they cost, and ends them. */
export function MultipartUploadsDialog({ isOpen, onOpenChange, bucketName }: Props) {
  // The scan is tied to `isOpen`, so a closed dialog does not ask for one.
  const reading = useParkedUploads(bucketName, { enabled: isOpen });
  const found = dataOf<ParkedUploads>(reading);
  const isReadOnly = useReadOnlyProfileGuard();
  // While `isPending` is true the dialog ignores requests to close, and the abort buttons and the
  // rule box are held.
  const { run, isPending, done } = useUploadActions(bucketName);
  // Undefined as long as nothing waits for a confirmation.
  const [action, setAction] = useState<UploadAction>();
  // Holds ids as `idOf` builds them, not upload objects, so a selection still fits after the list
  // has been read again.
  const [selected, setSelected] = useState<ReadonlySet<string>>(new Set());

  // The action is cleared only after the run, so the confirmation stays up in the meantime. Only
  // the kinds 'selected' and 'olderThan' carry `targets` and empty the selection; after 'one' or
  // 'rule' the user's ticks remain.
  const confirm = async (confirmed: UploadAction) => {
    await run(confirmed);
    setAction(undefined);
    if ('targets' in confirmed) setSelected(new Set());
  };
  return (
    <WorkDialog
      open={isOpen}
      onOpenChange={(next) => !isPending && onOpenChange(next)}
      className="w-[95%] max-w-5xl"
      title={
        <>
          <Split aria-hidden />
          Multipart Uploads — {visibleName(bucketName)}
        </>
      }
      description="In-progress and abandoned multipart uploads keep parking bytes — and getting billed — until aborted or expired by a lifecycle rule. They are invisible to the regular object listing."
    >
      <DialogBody className="flex flex-col gap-4 *:shrink-0">
        {isReadOnly && <ReadOnlyReason what="aborting uploads" />}
        <InsightCards found={found} />
        {reading.isPending && (
          <PageState
            variant="loading"
            title="Scanning multipart uploads"
            description="Summing parked parts and estimated storage cost."
          />
        )}
        {reading.isLoadingError && <ReadFailure what="the unfinished uploads" reading={reading} />}
        {found && (
          <>
            {'data' in reading && <RereadFailure what="unfinished uploads" reading={reading} />}
            <ScanNotices found={found} />
            <FoundUploads
              found={found}
              selected={selected}
              onSelect={setSelected}
              isHeld={isReadOnly || isPending || !!found.ownedUnknown}
              isScanning={reading.isFetching}
              onRefresh={() => void reading.refetch()}
              onAction={setAction}
            />
          </>
        )}
        <AutoAbortBox
          hasOld={!!found?.uploads.some((upload) => ageOf(upload) >= oldAge)}
          isHeld={isReadOnly || isPending}
          onApply={(days) => setAction({ kind: 'rule', days })}
        />
      </DialogBody>
      <ConfirmUploadAction
        action={action}
        ownedCount={found?.ownedCount ?? 0}
        isPending={isPending}
        done={done}
        onCancel={() => setAction(undefined)}
        onConfirm={confirm}
      />
    </WorkDialog>
  );
}

interface FoundProps {
  found: ParkedUploads;
  selected: ReadonlySet<string>;
  onSelect: (selected: ReadonlySet<string>) => void;
  /** Nothing can be aborted now. */
  isHeld: boolean;
  /**
   * Also true while a list already shown is being read again, unlike the loading state above the
   * list.
   */
  isScanning: boolean;
  onRefresh: () => void;
  /**
   * Only asks for the action; nothing is aborted by this call.
   */
  onAction: (action: UploadAction) => void;
}

function FoundUploads({ found, selected, onSelect, isHeld, isScanning, onRefresh, onAction }: FoundProps) {
  // Oldest first, as the age column starts out descending.
  const [order, setOrder] = useState({ column: 'age' as SortColumn, isAscending: false });
  // Kept as text, because a number could not tell an emptied field from 0.
  const [typedDays, setTypedDays] = useState('7');
  const days = readDays(typedDays);
  const uploads = useMemo(() => sortUploads(found.uploads, order), [found.uploads, order]);
  // Keeps the sorted order, so the targets of a bulk abort go out in the order of the table.
  const free = useMemo(() => uploads.filter(({ ownedByThisApp }) => !ownedByThisApp), [uploads]);
  // Goes through the list and not through the ids, so an id whose upload has gone, or is now
  // owned, is neither counted nor sent.
  const chosen = free.filter((upload) => selected.has(idOf(upload)));
  // The limit itself is included: with 7, an upload of 7 days is taken and one of 6 is not. An
  // unknown age counts as -1 and is never taken, not even with 0, which does take today's uploads.
  const old = days === undefined ? [] : free.filter((upload) => ageOf(upload) >= days);

  // Adds the id if it is absent and removes it if present, in a new set, so that React sees a
  // change. It has to be rebuilt with `selected`, or it would start from an outdated selection.
  const toggle = useCallback(
    (upload: ParkedUpload) => onSelect(selected.symmetricDifference(new Set([idOf(upload)]))),
    [selected, onSelect],
  );
  const abort = useCallback(
    (upload: ParkedUpload) => onAction({ kind: 'one', target: targetOf(upload) }),
    [onAction],
  );
  // The box in the table's head follows `chosen` and `free`: of 3 free uploads, 0 chosen give
  // false, 2 give 'indeterminate' and 3 give true. A click selects all 3 unless all are chosen
  // already, and then clears them. Sorting by the current column turns its direction round; any
  // other column starts descending.
  return (
    <>
      <div className="flex flex-wrap items-center gap-2">
        <Button variant="outline" loading={isScanning} onClick={onRefresh}>
          <RefreshCw aria-hidden />
          Refresh
        </Button>
        <Button
          variant="destructive"
          disabled={isHeld || chosen.length === 0}
          onClick={() => onAction({ kind: 'selected', targets: chosen.map(targetOf) })}
        >
          Abort selected ({formatCount(chosen.length)})
        </Button>
        <span className="ml-auto flex items-center gap-2">
          Abort all older than
          <DaysField name="Abort all older than days" min={0} days={typedDays} onChange={setTypedDays} />
          <Button
            variant="outline"
            disabled={isHeld || old.length === 0}
            onClick={() =>
              days !== undefined && onAction({ kind: 'olderThan', targets: old.map(targetOf), days })
            }
          >
            Abort {formatCount(old.length)}
          </Button>
        </span>
      </div>
      {uploads.length === 0 ? (
        <PageState
          variant="empty"
          icon={<CircleCheck />}
          title="No incomplete multipart uploads"
          description="You're not paying for any orphaned upload parts right now. Install a lifecycle rule below to keep it that way — abandoned uploads from crashed clients or interrupted CLI commands will be cleaned up automatically."
        />
      ) : (
        <ParkedUploadsTable
          uploads={uploads}
          order={order}
          onSort={(column) =>
            setOrder({ column, isAscending: order.column === column && !order.isAscending })
          }
          selected={selected}
          allSelected={chosen.length > 0 && (chosen.length === free.length || 'indeterminate')}
          canSelect={free.length > 0}
          onToggleAll={() => onSelect(new Set(chosen.length === free.length ? [] : free.map(idOf)))}
          hasPrices={found.totalMonthlyCostUSD !== undefined}
          isHeld={isHeld}
          onToggle={toggle}
          onAbort={abort}
        />
      )}
    </>
  );
}

/**
 * One key can have several unfinished uploads, so the key alone would not say which one to end.
 */
function targetOf({ key, uploadId }: ParkedUpload): UploadTarget {
  return { key, uploadId };
}

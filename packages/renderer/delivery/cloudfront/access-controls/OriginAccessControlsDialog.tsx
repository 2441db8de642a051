/*
 * Shows the origin access controls in a dialog, with a form to create one above the list and a
 * confirmation before one is deleted. Reading and changing go through `useOriginAccessControls`,
 * whose single busy flag and single outcome serve both kinds of change. `target`, the control up
 * for deletion, decides which of the two is meant: with a target the outcome's failure shows in
 * the confirmation, without one above the form. While a change runs, the dialog cannot be closed,
 * the list cannot be refreshed and no deletion can be started.
 */
import type { OriginAccessControl } from '@corvane/bridge/delivery/distributions.ts';
import { RefreshCw } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { useStore } from 'zustand';
import { messageOf } from '../../../answers/messageOf.ts';
import { credentialsStore } from '../../../connections/index.ts';
import { dataOf } from '../../../requests/index.ts';
import {
  Button,
  ConfirmDialog,
  DialogBody,
  FramedDialogFooter,
  InlineNotice,
  PageState,
  WorkDialog,
} from '../../../ui/index.ts';
import { CreateControlForm } from './CreateControlForm.tsx';
import { OriginAccessControlTable } from './OriginAccessControlTable.tsx';
import { useOriginAccessControls } from './useOriginAccessControls.ts';

/** Lists the account's origin access controls, whatever distribution uses them, and makes and deletes them. */
export function OriginAccessControlsDialog({ onClose }: { onClose: () => void }) {
  // `||` rather than `??`, so an empty profile name is replaced too.
  const profile = useStore(credentialsStore, ({ profileName }) => profileName) || 'Active profile';
  const { reading, isBusy, outcome, forgetOutcome, create, remove } = useOriginAccessControls();
  // Set while the confirmation is open, undefined otherwise.
  const [target, setTarget] = useState<OriginAccessControl>();
  const controls = dataOf(reading)?.originAccessControls;
  // Built once and placed in one of two spots, so the same failure does not show twice.
  const failure = outcome?.failure && <InlineNotice variant="danger">{outcome.failure}</InlineNotice>;
  // Opening or cancelling a confirmation drops the last outcome first; otherwise a failure from an
  // earlier creation would turn up inside the confirmation for a deletion.
  const aim = (next?: OriginAccessControl) => {
    forgetOutcome();
    setTarget(next);
  };

  // `open` is constant: the dialog goes away when the parent stops rendering it after `onClose`.
  // Rows from an earlier reading can stay visible after a failed one, but then the count is hidden
  // and `onDelete` is withheld, as the rows may no longer be true. A finished deletion clears
  // `target` directly and not through `aim`, which would wipe the success message just set. A
  // failed one leaves `target`, so the confirmation stays open with the reason.
  return (
    <WorkDialog
      open
      onOpenChange={() => !isBusy && onClose()}
      hideClose={isBusy}
      title="Origin Access Controls"
      description={`CloudFront · Global · Profile: ${profile}. List and manage OACs independently of distributions.`}
    >
      <DialogBody className="flex flex-col gap-6">
        {outcome?.success && <InlineNotice variant="success">{outcome.success}</InlineNotice>}
        {!target && failure}
        <CreateControlForm isCreating={isBusy && !target} onCreate={create} />
        <section aria-labelledby="existing-controls" className="flex flex-col gap-3">
          <div className="flex flex-wrap items-center justify-between gap-2">
            <h3 id="existing-controls" className="font-medium">
              Existing OACs{controls && !reading.isError && ` (${controls.length})`}
            </h3>
            <Button
              variant="outline"
              size="sm"
              disabled={isBusy}
              loading={reading.isFetching}
              onClick={() => reading.refetch()}
            >
              <RefreshCw aria-hidden />
              Refresh OACs
            </Button>
          </div>
          {reading.isError && (
            <InlineNotice variant="danger" title="OAC list could not be refreshed">
              {messageOf(reading.error, 'Could not load Origin Access Controls')}
              {controls && ' Any displayed rows may be stale. Refresh successfully before deleting.'}
            </InlineNotice>
          )}
          {reading.isPending && <PageState variant="loading" title="Loading Origin Access Controls…" />}
          {controls?.length === 0 && !reading.isError && (
            <p className="text-muted">
              No Origin Access Controls found for this profile. Create an S3 OAC above.
            </p>
          )}
          {!!controls?.length && (
            <OriginAccessControlTable
              controls={controls}
              onDelete={isBusy || reading.isError ? undefined : aim}
            />
          )}
        </section>
      </DialogBody>
      <FramedDialogFooter>
        <Button variant="outline" disabled={isBusy} onClick={onClose}>
          Close
        </Button>
      </FramedDialogFooter>
      {target && (
        <DeletionDialog
          control={target}
          profile={profile}
          isPending={isBusy}
          onCancel={() => aim()}
          onConfirm={() => remove(target, () => setTarget(undefined))}
        >
          {failure}
        </DeletionDialog>
      )}
    </WorkDialog>
  );
}

interface DeletionProps {
  control: OriginAccessControl;
  profile: string;
  isPending: boolean;
  onCancel: () => void;
  onConfirm: () => void;
  children: ReactNode;
}

/**
 * `rest` carries `isPending`, `onConfirm` and the children, which hold the failure notice. A
 * request to change the open state counts as cancelling.
 */
function DeletionDialog({ control, profile, onCancel, ...rest }: DeletionProps) {
  return (
    <ConfirmDialog
      open
      onOpenChange={onCancel}
      title="Delete Origin Access Control?"
      description={
        <>
          <p>
            Delete <strong>{control.Name || 'OAC'}</strong> ({control.Id}) from profile {profile}?
          </p>
          <p>
            AWS blocks deletion while an OAC is in use. This action does not detach it or change any
            distributions or bucket policies.
          </p>
        </>
      }
      confirmLabel="Delete OAC"
      pendingLabel="Deleting…"
      {...rest}
    />
  );
}

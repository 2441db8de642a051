/*
 * Ties the Storage Lens view together: it reads the configurations, picks the one to show, and
 * passes it to the toolbar, the metrics and the delete confirmation. The selection is kept as an
 * id and looked up in the current list on each render. Switching and deleting go through
 * `useToggling` and `useRemoval`, which add the messages for success and failure. Creating is left
 * to a form that reports the new id.
 */
import type { StorageLensDashboard } from '@corvane/bridge/bucket-settings/storageLens.ts';
import { useState } from 'react';
import { useEffectiveRegion } from '../../connections/index.ts';
import { ConfirmDialog, ExactName, PageState } from '../../ui/index.ts';
import { ReadOnlyReason, useReadOnlyProfileGuard } from '../../workbench/index.ts';
import { ReadFailure, RereadFailure } from '../ReadFailure.tsx';
import { useSettingChange } from '../setting/useSettingChange.ts';
import { type Choice, DashboardMetrics } from './DashboardMetrics.tsx';
import { DashboardToolbar } from './DashboardToolbar.tsx';
import { StorageLensCreateForm } from './StorageLensCreateForm.tsx';
import {
  useDeleteStorageLens,
  useStorageLensConfigurations,
  useToggleStorageLens,
} from './useStorageLens.ts';

/** Shows one dashboard at a time, and lets the user make, switch and delete them. */
export function Dashboards() {
  const reading = useStorageLensConfigurations();
  const isReadOnly = useReadOnlyProfileGuard();
  // The create form needs a Region, so `us-east-1` stands in when the connection gives none.
  const region = useEffectiveRegion() || 'us-east-1';
  // An id and not the dashboard itself, so a reread list brings its current state, such as
  // `isEnabled`, without a stale copy here.
  const [chosen, setChosen] = useState<string>();
  // Kept here and not in `DashboardMetrics`, so the metric and the period stay the same when
  // another dashboard is chosen.
  const [choice, setChoice] = useState<Choice>({ metric: 'StorageBytes', days: 14 });
  // The form also depends on the profile: turning read-only hides it but leaves this set, so it
  // comes back once changes are allowed.
  const [isCreating, setIsCreating] = useState(false);
  const [isDeleting, setIsDeleting] = useState(false);
  const toggle = useToggling();
  const remove = useRemoval();

  // The first load, whether running or failed, counts as an empty list, which disables the select
  // and hides the delete and switch buttons.
  const dashboards = reading.isPending || reading.isLoadingError ? [] : reading.data;
  // Falls back to the first dashboard when nothing is chosen or the chosen id is not listed, as
  // after its deletion. With "a" and "b" listed and a deleted "c" chosen, "a" is shown.
  const shown = dashboards.find(({ id }) => id === chosen) ?? dashboards[0];
  return (
    <>
      <DashboardToolbar
        dashboards={dashboards}
        shown={shown}
        onChoose={setChosen}
        reading={reading}
        isReadOnly={isReadOnly}
        isCreating={isCreating}
        onCreate={() => setIsCreating(!isCreating)}
        isToggling={toggle.isPending}
        onToggle={toggle.run}
        isDeleting={remove.isPending}
        onDelete={() => setIsDeleting(true)}
      />
      {isReadOnly && <ReadOnlyReason what="creating and deleting dashboards" />}
      {isCreating && !isReadOnly && (
        <StorageLensCreateForm
          region={region}
          onCancel={() => setIsCreating(false)}
          onCreated={(id) => {
            setIsCreating(false);
            // The new id may not be in the list yet; the first dashboard is shown until a reread
            // brings it, and then the lookup finds it without another click.
            setChosen(id);
          }}
        />
      )}
      {reading.isPending ? (
        <PageState variant="loading" className="flex-1" title="Loading Storage Lens configurations…" />
      ) : reading.isLoadingError ? (
        <ReadFailure what="configurations" permission="s3:ListStorageLensConfigurations" reading={reading} />
      ) : (
        <>
          <RereadFailure what="configurations" reading={reading} />
          {shown ? (
            <DashboardMetrics dashboard={shown} choice={choice} onChoose={setChoice} />
          ) : (
            <PageState
              variant="empty"
              className="flex-1"
              title="No Storage Lens configurations"
              description="The default account dashboard may be unavailable or your principal may lack s3:ListStorageLensConfigurations."
            />
          )}
        </>
      )}
      {shown && (
        <ConfirmDialog
          open={isDeleting}
          onOpenChange={setIsDeleting}
          title="Delete Storage Lens dashboard?"
          description={
            <p className="wrap-anywhere">
              Permanently deletes <ExactName name={shown.id} className="font-semibold text-ink" />. Its
              metrics stop updating; exported files already in S3 are kept.
            </p>
          }
          confirmLabel="Delete dashboard"
          pendingLabel="Deleting…"
          isPending={remove.isPending}
          onConfirm={async () => {
            // Awaited before closing, so the dialog stays open with its pending label while the
            // deletion runs.
            await remove.run(shown);
            setIsDeleting(false);
          }}
        />
      )}
    </>
  );
}

function useToggling() {
  const toggle = useToggleStorageLens();
  return useSettingChange(
    async (dashboard: StorageLensDashboard) => {
      await toggle(dashboard);
      // `dashboard` is the state from before the switch, so the wording is reversed: one that was
      // enabled is now reported as disabled.
      const state = dashboard.isEnabled ? 'disabled' : 'enabled';
      return {
        title: dashboard.isEnabled ? 'Disabled' : 'Enabled',
        message: `Storage Lens "${dashboard.id}" ${state}.`,
      };
    },
    { title: 'Toggle failed', permission: 's3:PutStorageLensConfiguration' },
  );
}

function useRemoval() {
  const remove = useDeleteStorageLens();
  return useSettingChange(
    async (dashboard: StorageLensDashboard) => {
      // The message is returned only after the deletion has resolved; a rejection skips it and
      // leaves the wording to the failure title below.
      await remove(dashboard);
      return { title: 'Dashboard deleted', message: `Storage Lens "${dashboard.id}" was deleted.` };
    },
    { title: 'Delete failed', permission: 's3:DeleteStorageLensConfiguration' },
  );
}

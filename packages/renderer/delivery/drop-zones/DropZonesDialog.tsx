/*
 * Lays out the drop zones dialog for one bucket: two banners on access, a tab with the bucket's
 * zones and a tab with the form for a new one. The zones are read once here and handed to the
 * list, so that the tab's count and the rows rest on the same data. One `actions` object is shared
 * by the banners, list and form, and the dialog refuses to close while it is busy. The form is
 * force-mounted, so what was typed survives a switch to the list and back.
 */
import { visibleName } from '@corvane/bridge/visibleText.ts';
import { Inbox, Plus, Trash2 } from 'lucide-react';
import { useState } from 'react';
import { ReadFailure } from '../../bucket-settings/index.ts';
import {
  Button,
  DialogBody,
  PageState,
  Tabs,
  TabsContent,
  TabsList,
  TabsTrigger,
  WorkDialog,
} from '../../ui/index.ts';
import type { ToolDialogProps } from '../../window/index.ts';
import { CorsBanner, PublicAccessBanner } from './AccessBanners.tsx';
import { DropZoneRow } from './DropZoneRow.tsx';
import { DropZoneCreateForm } from './form/DropZoneCreateForm.tsx';
import { PublicReadConfirmDialog } from './PublicReadConfirmDialog.tsx';
import { type Actions, useActions } from './useActions.ts';
import { useDropZonePublicAccess, useDropZones } from './useDropZones.ts';
import { useZoneActions } from './useZoneActions.ts';
import { DROP_ZONE_PURGE_GRACE_DAYS, expiredDropZonesToPurge } from './zoneTimes.ts';

/**
 * The dialog takes just these props of the general tool dialog.
 */
type Props = Pick<ToolDialogProps, 'isOpen' | 'onOpenChange' | 'bucketName' | 'currentPath' | 'tab'>;

/** Lets people without an account upload into a bucket. Mount it anew for each opening. */
export function DropZonesDialog({ isOpen, onOpenChange, bucketName, currentPath, tab: asked }: Props) {
  // Work started in any part reports here. While `isBusy` holds, close requests are dropped and
  // the close button is hidden, so the dialog stays to show the outcome.
  const actions = useActions();
  const reading = useDropZones();
  // `asked` is read on the first render alone; a later change of the prop does not move the tab.
  // Any value other than `create` opens the list.
  const [tab, setTab] = useState(asked === 'create' ? 'create' : 'list');
  // Stays undefined until the reading has succeeded, and the tab then reads plain "Requests"
  // instead of claiming "(0)".
  const count = reading.isSuccess ? ownZones(reading.data.zones, bucketName).length : undefined;
  return (
    <WorkDialog
      open={isOpen}
      onOpenChange={(next) => !actions.isBusy && onOpenChange(next)}
      hideClose={actions.isBusy}
      title={
        <>
          <Inbox aria-hidden />
          Upload Requests (Drop Zones) — {visibleName(bucketName)}
        </>
      }
      description="Branded Drop Zone pages for vendors and collaborators to upload without AWS credentials. S3 enforces destination prefix, per-file size, and expiry; the page clearly labels browser-only limits."
    >
      <DialogBody className="flex flex-col gap-3">
        <CorsBanner bucketName={bucketName} actions={actions} />
        <PublicAccessBanner bucketName={bucketName} actions={actions} />
        <Tabs value={tab} onValueChange={setTab} className="flex flex-1 flex-col">
          <TabsList>
            <TabsTrigger value="list">Requests{count === undefined ? '' : ` (${count})`}</TabsTrigger>
            <TabsTrigger value="create">
              <Plus aria-hidden />
              New
            </TabsTrigger>
          </TabsList>
          <TabsContent value="list">
            <Requests
              bucketName={bucketName}
              reading={reading}
              actions={actions}
              onCreate={() => setTab('create')}
            />
          </TabsContent>
          <TabsContent value="create" forceMount>
            <DropZoneCreateForm
              bucketName={bucketName}
              initialPrefix={currentPath}
              actions={actions}
              onLeave={() => setTab('list')}
            />
          </TabsContent>
        </Tabs>
      </DialogBody>
    </WorkDialog>
  );
}

interface RequestsProps {
  bucketName: string;
  /**
   * Passed down rather than read again, and it holds zones of other buckets too.
   */
  reading: ReturnType<typeof useDropZones>;
  actions: Actions;
  onCreate: () => void;
}

/** The zones of the bucket. */
function Requests({ bucketName, reading, actions, onCreate }: RequestsProps) {
  // Rows are told that pages are open to the public only once this check has succeeded with `ok`;
  // while it is loading or has failed they get false.
  const access = useDropZonePublicAccess(bucketName);
  // Holds the id of the one expanded row, so expanding a second row collapses the first.
  const [expanded, setExpanded] = useState<string>();
  // The callback gets the ids of zones that are gone. If the expanded one is among them it is
  // forgotten, so no id of a vanished zone stays behind.
  const zoneActions = useZoneActions(actions, (gone) => {
    if (expanded && gone.includes(expanded)) setExpanded(undefined);
  });
  // These two returns must come after all the hooks, which React needs to run in the same order on
  // each render. Below them `reading.data` is there to use.
  if (reading.isPending) return <PageState variant="loading" title="Loading upload requests" />;
  if (reading.isLoadingError) return <ReadFailure what="the upload requests" reading={reading} />;

  // A zone and the blockers that keep its page from the public, held until the user decides. While
  // it is set the confirmation is open; cancelling forgets it, and confirming passes it to
  // `openAndHost`.
  const { waiting } = zoneActions;
  // Taken from the zones of all buckets, unlike the rows below. With a grace of 30 days, a zone of
  // another bucket that expired 31 days ago is offered for removal here though it has no row.
  const old = expiredDropZonesToPurge(reading.data.zones);
  const zones = ownZones(reading.data.zones, bucketName);
  return (
    <div className="grid gap-3">
      {old.length > 0 && (
        <div className="flex items-center justify-between gap-3 rounded-md border border-line-strong border-dashed px-3 py-2">
          {old.length} drop zone{old.length === 1 ? '' : 's'} expired more than {DROP_ZONE_PURGE_GRACE_DAYS}{' '}
          days ago.
          <Button
            size="sm"
            variant="outline"
            loading={actions.isRunning('purge')}
            loadingText="Removing…"
            onClick={() => zoneActions.purge(old, bucketName, DROP_ZONE_PURGE_GRACE_DAYS)}
          >
            <Trash2 aria-hidden />
            Remove expired zones (older than {DROP_ZONE_PURGE_GRACE_DAYS} days)
          </Button>
        </div>
      )}
      {zones.length ? (
        <ul className="grid gap-2.5">
          {zones.map((zone) => (
            <DropZoneRow
              key={zone.id}
              zone={zone}
              isOpen={access.isSuccess && access.data.ok}
              isExpanded={zone.id === expanded}
              onExpand={(isExpanded) => setExpanded(isExpanded ? zone.id : undefined)}
              actions={actions}
              zoneActions={zoneActions}
            />
          ))}
        </ul>
      ) : (
        <PageState
          variant="empty"
          title="No drop zones yet for this bucket."
          action={<Button onClick={onCreate}>Create your first</Button>}
        />
      )}
      <PublicReadConfirmDialog
        open={!!waiting}
        onOpenChange={(open) => !open && zoneActions.forgetWaiting()}
        bucketName={bucketName}
        uploadPrefix={waiting?.zone.prefix ?? ''}
        blockers={waiting?.blockers ?? []}
        pending={actions.isRunning('host')}
        onConfirm={() => waiting && zoneActions.openAndHost(waiting)}
      />
    </div>
  );
}

/**
 * Used for both the count and the rows, so the two agree. The name must match exactly; the result
 * is a new array in the same order.
 */
function ownZones<Zone extends { bucketName: string }>(zones: readonly Zone[], bucketName: string): Zone[] {
  return zones.filter((zone) => zone.bucketName === bucketName);
}

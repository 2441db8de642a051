/*
 * Offers what can be done with one listed distribution, and holds the dialogs behind the menu's
 * entries. Enabling and disabling run straight from the menu; the other entries put a name into
 * `open`, and the dialog of that name appears. Switching, invalidating and deleting go through one
 * `useDistributionActions`, so that its busy state shows on the menu button and in both dialogs
 * that use it.
 */
import type { ListedDistribution } from '@corvane/bridge/delivery/distributions.ts';
import { ChevronDown } from 'lucide-react';
import { useState } from 'react';
import {
  Button,
  ConfirmDialog,
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuLabel,
  DropdownMenuSeparator,
  DropdownMenuTrigger,
} from '../../../ui/index.ts';
import { PlanAdvisorDialog } from '../plans/PlanAdvisorDialog.tsx';
import { SiteDoctorDialog } from '../site-doctor/SiteDoctorDialog.tsx';
import { DistributionConfigEditor } from './DistributionConfigEditor.tsx';
import { InvalidationDialog } from './InvalidationDialog.tsx';
import { useDistributionActions } from './useDistributionActions.ts';

/** The menu of a distribution, with the dialogs that it opens. */
export function DistributionActions({ distribution }: { distribution: ListedDistribution }) {
  // `Enabled` is the list's view and may be out of date. It picks the menu's wording and the state
  // to ask for, while the action reads the configuration afresh.
  const { Id, DomainName, Enabled } = distribution;
  const changes = useDistributionActions(distribution);
  // One value for five dialogs, so that two can never be open together; undefined means none.
  const [open, setOpen] = useState<'invalidation' | 'configuration' | 'doctor' | 'plans' | 'deletion'>();
  // Also handed to `changes.remove`, which calls it only after a deletion has gone through. When
  // the distribution is still enabled or the request fails, the confirmation stays open.
  const close = () => setOpen(undefined);
  // The editor, the doctor and the plan advisor are mounted only while open, so their local state
  // starts anew each time. The invalidation dialog stays mounted and is told by `isOpen`, which
  // lets its typed paths outlast a cancel.
  return (
    <>
      <DropdownMenu>
        <DropdownMenuTrigger asChild>
          <Button variant="ghost" size="sm" aria-label={`Manage ${DomainName}`} loading={changes.isBusy}>
            Manage
            <ChevronDown aria-hidden />
          </Button>
        </DropdownMenuTrigger>
        <DropdownMenuContent align="end">
          <DropdownMenuLabel>Actions</DropdownMenuLabel>
          <DropdownMenuSeparator />
          <DropdownMenuItem onSelect={() => changes.setEnabled(!Enabled)}>
            {Enabled ? 'Disable' : 'Enable'}
          </DropdownMenuItem>
          <DropdownMenuItem onSelect={() => setOpen('invalidation')}>Create Invalidation</DropdownMenuItem>
          <DropdownMenuItem onSelect={() => setOpen('configuration')}>
            Configuration & history
          </DropdownMenuItem>
          <DropdownMenuItem onSelect={() => setOpen('doctor')}>S3 site doctor</DropdownMenuItem>
          <DropdownMenuItem onSelect={() => setOpen('plans')}>Flat-rate plan advisor</DropdownMenuItem>
          <DropdownMenuSeparator />
          <DropdownMenuItem variant="destructive" onSelect={() => setOpen('deletion')}>
            Delete
          </DropdownMenuItem>
        </DropdownMenuContent>
      </DropdownMenu>
      <InvalidationDialog isOpen={open === 'invalidation'} onClose={close} changes={changes} />
      {open === 'configuration' && <DistributionConfigEditor distributionId={Id} onClose={close} />}
      {open === 'doctor' && <SiteDoctorDialog distributionId={Id} onClose={close} />}
      {open === 'plans' && <PlanAdvisorDialog distributionId={Id} onClose={close} />}
      <ConfirmDialog
        open={open === 'deletion'}
        onOpenChange={close}
        title="Delete CloudFront distribution?"
        description={
          <>
            <p>
              This permanently deletes <strong>{Id}</strong> ({DomainName}).
            </p>
            <p>The distribution must already be disabled.</p>
          </>
        }
        confirmLabel="Delete distribution"
        pendingLabel="Deleting distribution…"
        overlayMessage="Deleting CloudFront distribution…"
        isPending={changes.isBusy}
        onConfirm={() => changes.remove(close)}
      />
    </>
  );
}

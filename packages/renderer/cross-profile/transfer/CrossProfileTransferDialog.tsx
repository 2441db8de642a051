/*
 * Shows one dialog with two tabs: a form for a new transfer and a list of the transfers so far.
 * The opening props are turned into presets once and handed to the form, which calls back when a
 * job is queued so that the dialog turns to the list. The list's tab label carries a mark while a
 * transfer is running.
 */
import { useState } from 'react';
import { JobsDialog, RunningMark } from '../JobsDialog.tsx';
import { useHasActiveJob, useTransferNews } from '../useTransferJobs.ts';
import { NewTransfer } from './NewTransfer.tsx';
import { TransferCenter } from './TransferCenter.tsx';
import type { TransferForm } from './transferForm.ts';

/**
 * Kept as a runtime list as well as a type, so that a tab name arriving as plain text can be
 * checked against it.
 */
export const crossProfileTransferTabs = ['create', 'jobs'] as const;
type CrossProfileTransferTab = (typeof crossProfileTransferTabs)[number];

interface CrossProfileTransferDialogProps {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  sourceBucket?: string;
  sourcePrefix?: string;
  /** Chosen objects: just these are transferred. */
  initialKeys?: readonly string[];
  /** How many more were chosen, but are hidden by the filter. */
  hiddenCount?: number | undefined;
  initialOperation?: TransferForm['operation'];
  initialTab?: CrossProfileTransferTab | undefined;
}

/** Copies, moves and migrates between two buckets that saved profiles reach. Mounted anew for each opening. */
export function CrossProfileTransferDialog({
  open,
  onOpenChange,
  sourceBucket = '',
  sourcePrefix = '',
  initialKeys = [],
  hiddenCount,
  initialOperation = 'copy',
  initialTab = 'create',
}: CrossProfileTransferDialogProps) {
  const [tab, setTab] = useState(initialTab);
  // Held in state without a setter, so a parent that renders again with a new key array or another
  // folder cannot change a form that is being filled in. The hidden count is not held and follows
  // the props.
  const [presets] = useState({
    operation: initialOperation,
    bucket: sourceBucket,
    prefix: sourcePrefix,
    keys: initialKeys,
  });
  useTransferNews();
  return (
    <JobsDialog
      open={open}
      onOpenChange={onOpenChange}
      title="Bucket and cross-profile transfer"
      description="Copy, move, or migrate S3 data between buckets in one saved profile or across independently authenticated AWS accounts."
      tab={tab}
      onTabChange={setTab}
      tabs={[
        {
          value: 'create',
          label: 'New transfer',
          content: (
            <NewTransfer presets={presets} hiddenCount={hiddenCount} onQueued={() => setTab('jobs')} />
          ),
          isKept: true,
        },
        {
          value: 'jobs',
          label: (
            <>
              Transfer Center
              <ActiveMark />
            </>
          ),
          content: <TransferCenter />,
        },
      ]}
    />
  );
}

function ActiveMark() {
  // Its own component, so that the hook's changes redraw the mark and not the whole dialog with
  // its form.
  return useHasActiveJob() && <RunningMark label="Transfers are running" />;
}

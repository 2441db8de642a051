/*
 * Holds the state of a dialog with three tabs for sync relationships: the saved list, a form and
 * the run history. The form's values live here, not in the form component, so edits can be handed
 * in from the list and a saved form can send the user back to it. Starting a run from the list
 * moves on to the history. Two copies of the form are kept, the current one and the one last
 * opened or saved, and their identity tells whether anything would be lost by replacing it.
 */
import type { CrossProfileSyncRelationship } from '@corvane/bridge/cross-profile/syncRelationship.ts';
import { useState } from 'react';
import { askToConfirm } from '../../ui/index.ts';
import { JobsDialog, RunningMark } from '../JobsDialog.tsx';
import { likelySourceAccount } from '../place.ts';
import { RelationshipForm } from './RelationshipForm.tsx';
import { Relationships } from './Relationships.tsx';
import { RunHistory } from './RunHistory.tsx';
import { emptyForm, formOf, type SyncForm } from './syncForm.ts';
import { useHasActiveRun, useSyncNews } from './useSyncs.ts';

export const crossProfileSyncTabs = ['relationships', 'create', 'history'] as const;
type CrossProfileSyncTab = (typeof crossProfileSyncTabs)[number];

interface CrossProfileSyncDialogProps {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  sourceBucket?: string;
  sourcePrefix?: string;
  initialTab?: CrossProfileSyncTab;
}

/** Keeps places alike that saved profiles reach, by hand or by schedules. Mounted anew for each opening. */
export function CrossProfileSyncDialog({
  open,
  onOpenChange,
  sourceBucket = '',
  sourcePrefix = '',
  initialTab = 'relationships',
}: CrossProfileSyncDialogProps) {
  const [tab, setTab] = useState<CrossProfileSyncTab>(initialTab);
  // The initializer runs once per mount, so a later change of the source props does not reach the
  // form. That is why the dialog has to be mounted anew for each opening.
  const [form, setForm] = useState(() =>
    emptyForm({ accountId: likelySourceAccount(), bucket: sourceBucket, prefix: sourcePrefix }),
  );
  /** The form as it was opened or saved. */
  const [kept, setKept] = useState(form);
  /** Counts how often it was opened: what was compared before is of no use then. */
  const [opening, setOpening] = useState(0);
  // Compared by identity, not by content. Every change from the form builds a new object, so
  // typing a letter and deleting it again still counts as unsaved.
  const isKept = form === kept;
  const openForm = (next: SyncForm, isNextKept: boolean) => {
    setForm(next);
    // A new relationship started from unsaved input leaves the kept form alone, so that input
    // still counts as unsaved and is asked about later.
    if (isNextKept) setKept(next);
    // The count is the form's key: a new one remounts it, which drops a comparison made for the
    // earlier content.
    setOpening(opening + 1);
    setTab('create');
  };
  const edit = async (relationship: CrossProfileSyncRelationship) => {
    // The question is asked only if there is something to lose. An untouched form is replaced at
    // once.
    const mayReplace =
      isKept ||
      (await askToConfirm({
        title: 'Discard changes?',
        message:
          'What you filled in under “Create” is not saved. Discard it and continue? Cancel to keep editing.',
        confirmLabel: 'Discard changes',
      }));
    if (mayReplace) openForm(formOf(relationship), true);
  };
  useSyncNews();
  return (
    <JobsDialog
      open={open}
      onOpenChange={onOpenChange}
      title="Cross-profile Compare & Sync"
      description="Persistently reconcile prefixes across saved AWS or S3-compatible profiles. Every run compares first and fails closed when safety limits are exceeded."
      tab={tab}
      onTabChange={setTab}
      tabs={[
        {
          value: 'relationships',
          label: 'Relationships',
          content: (
            <Relationships
              onNew={() => openForm({ ...form, id: undefined }, isKept)}
              onEdit={edit}
              onStarted={() => setTab('history')}
            />
          ),
          isKept: true,
        },
        {
          value: 'create',
          label: 'Create',
          content: (
            <RelationshipForm
              key={opening}
              form={form}
              kept={kept}
              onChange={(changes) => setForm((current) => ({ ...current, ...changes }))}
              onSaved={() => {
                // This is the form as it was when saving began. Anything typed while the save was
                // under way makes a newer object, which stays marked as unsaved.
                setKept(form);
                setTab('relationships');
              }}
            />
          ),
          isKept: true,
        },
        {
          value: 'history',
          label: (
            <>
              Run history
              <ActiveMark />
            </>
          ),
          content: <RunHistory />,
        },
      ]}
    />
  );
}

function ActiveMark() {
  // The hook is called in this small component so that a change in its answer redraws the mark and
  // not the whole dialog.
  return useHasActiveRun() && <RunningMark label="Syncs are running" />;
}

import { useState } from 'react';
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
  const [form, setForm] = useState(() =>
    emptyForm({ accountId: likelySourceAccount(), bucket: sourceBucket, prefix: sourcePrefix }),
  );
  /** The form as it was opened or saved. */
  const [kept, setKept] = useState(form);
  /** Counts how often it was opened: what was compared before is of no use then. */
  const [opening, setOpening] = useState(0);
  const openForm = (next: SyncForm) => {
    setForm(next);
    setKept(next);
    setOpening(opening + 1);
    setTab('create');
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
              onNew={() => openForm({ ...form, id: undefined })}
              onEdit={(relationship) => openForm(formOf(relationship))}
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
  return useHasActiveRun() && <RunningMark label="Syncs are running" />;
}

/*
 * Shows what is kept about a bucket's objects: the index made from inventory reports, and below it
 * the live metadata. A provider that is merely S3-compatible gets a notice instead of both. For
 * the others, one reading brings the status, the totals and the past runs together, and its parts
 * are handed to the sections that show them. Clearing the index asks the user first and changes
 * nothing in the bucket.
 */
import { Search, Trash2 } from 'lucide-react';
import {
  LiveMetadata,
  SettingReading,
  type SettingTabProps,
  useSettingChange,
} from '../bucket-settings/index.ts';
import { useProviderCapabilities } from '../connections/index.ts';
import { askToConfirm, Button, Section } from '../ui/index.ts';
import { IndexedData } from './IndexedData.tsx';
import { IngestRuns } from './IngestRuns.tsx';
import { InventoryReports } from './InventoryReports.tsx';
import { OnlyAtAws } from './OnlyAtAws.tsx';
import { useClearIndex, useIndexRefresh, useLocalIndex } from './useLocalIndex.ts';

type Props = Pick<SettingTabProps, 'bucketName' | 'openTool' | 'showTab'>;

/** What this computer and AWS keep in tables about a bucket's objects, so that nobody has to list them. */
export function LocalIndexPanel(props: Props) {
  const { isCompatible } = useProviderCapabilities();
  // The hooks that read the index sit in LocalIndex, a component of its own, so this early return
  // skips them without changing the order of hooks here.
  if (isCompatible) return <OnlyAtAws />;
  return (
    <div className="grid grid-cols-1 gap-6">
      <LocalIndex {...props} />
      <LiveMetadata bucketName={props.bucketName} />
    </div>
  );
}

/** What this computer knows from inventory reports, and the way to read a newer one in. */
function LocalIndex({ bucketName, openTool, showTab }: Props) {
  const reading = useLocalIndex(bucketName);
  useIndexRefresh(bucketName);
  const clear = useClearIndex();
  const clearing = useSettingChange(async () => {
    const isSure = await askToConfirm({
      title: 'Clear the local index?',
      message: `Folders and searches in ${bucketName} then list the bucket itself, until a report is read in again. Nothing in the bucket changes.`,
      confirmLabel: 'Clear index',
    });
    // A user who declines leaves the index as it is, and no title comes back that would tell of a
    // clearing.
    if (!isSure) return undefined;
    await clear(bucketName);
    return { title: 'Local index cleared' };
  });
  // Searching and clearing are offered once status.indexed holds. The reports are listed either
  // way, as they lead to the inventory tab where the first one is set up.
  return (
    <SettingReading
      reading={reading}
      what="local index"
      permission="s3:GetInventoryConfiguration"
      loadingText="Loading the local index..."
    >
      {({ status, stats, runs }) => (
        <>
          <Section
            title="Local Index"
            actions={
              status.indexed && (
                <>
                  <Button size="sm" variant="outline" onClick={() => openTool('inventory')}>
                    <Search aria-hidden />
                    Search the index
                  </Button>
                  <Button size="sm" variant="outline" disabled={clearing.isPending} onClick={clearing.run}>
                    <Trash2 aria-hidden />
                    Clear index
                  </Button>
                </>
              )
            }
          >
            <IndexedData status={status} stats={stats} />
          </Section>
          <InventoryReports bucketName={bucketName} onSetUp={() => showTab('inventory')} />
          {runs.length > 0 && <IngestRuns runs={runs} />}
        </>
      )}
    </SettingReading>
  );
}

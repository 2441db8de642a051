/*
 * Loads a bucket's inventory configurations and offers to index the newest report of one. Without
 * any configuration it leads to the setup instead. While an import runs, its progress takes the
 * place of the choice, and the choice returns when there is no progress left.
 */
import type { InventoryConfiguration } from '@corvane/bridge/bucket-settings/inventory.ts';
import { DatabaseZap } from 'lucide-react';
import { useState } from 'react';
import { SettingReading, useInventoryConfigurations, useSettingChange } from '../bucket-settings/index.ts';
import { nameInArn } from '../text/s3Addresses.ts';
import { Button, ChoiceField, Section } from '../ui/index.ts';
import { IngestProgress } from './IngestProgress.tsx';
import { useIngestProgress } from './useIngestProgress.ts';
import { useStartIngest } from './useLocalIndex.ts';

interface Props {
  bucketName: string;
  /** Leads to where inventories are set up. */
  onSetUp: () => void;
}

/** The bucket's inventories, whose newest report can be read in. */
export function InventoryReports({ bucketName, onSetUp }: Props) {
  const reading = useInventoryConfigurations(bucketName);
  return (
    <Section title="Inventory reports">
      <SettingReading
        reading={reading}
        what="inventory configurations"
        permission="s3:GetInventoryConfiguration"
        capability="inventory"
        loadingText="Loading inventory configurations..."
      >
        {(configurations) =>
          configurations.length > 0 ? (
            <ReportChoice bucketName={bucketName} configurations={configurations} />
          ) : (
            <div className="flex flex-wrap items-center justify-between gap-3">
              <p className="text-muted">
                The index is made from S3 Inventory reports, and this bucket has none. The first one arrives
                up to 48 hours after you set them up.
              </p>
              <Button variant="outline" onClick={onSetUp}>
                Set up inventory
              </Button>
            </div>
          )
        }
      </SettingReading>
    </Section>
  );
}

/**
 * Needs at least one configuration, which the caller checks, since the first one is the last
 * resort below.
 */
function ReportChoice({
  bucketName,
  configurations,
}: Pick<Props, 'bucketName'> & { configurations: readonly InventoryConfiguration[] }) {
  const ids = configurations.map(({ id }) => id);
  const progress = useIngestProgress(bucketName, ids);
  // Stays undefined until the user picks one, so the default can follow the configurations.
  const [chosen, setChosen] = useState<string>();
  // A configuration without a destination passes here too, as its format is undefined and not
  // `ORC`.
  const readable = configurations.find(({ destination }) => destination?.format !== 'ORC');
  // The user's choice comes first, if it still exists, then the first that is not ORC, then simply
  // the first. With `old` as ORC and `daily` as CSV, `daily` is preselected.
  const inventory = configurations.find(({ id }) => id === chosen) ?? readable ?? configurations[0]!;
  const { destination, schedule, isEnabled } = inventory;
  const isOrc = destination?.format === 'ORC';
  const startIngest = useStartIngest();
  const start = useSettingChange(
    async () => {
      // The destination is present here because the button is disabled without one. Its bucket may
      // be given as an ARN, so `arn:aws:s3:::lists` is sent as `lists`.
      await startIngest({
        sourceBucket: bucketName,
        inventoryId: inventory.id,
        destination: { ...destination!, bucket: nameInArn(destination!.bucket) },
      });
      return undefined;
    },
    { title: 'Indexing could not be started' },
  );

  // Has to come after all hooks, as React needs the same ones in the same order at each render.
  if (progress) return <IngestProgress bucketName={bucketName} progress={progress} />;
  // An ORC inventory can still be chosen; the button is then disabled and the text below says why.
  // Where no format is given, the label says CSV.
  return (
    <div className="grid gap-2">
      <div className="flex flex-wrap items-end gap-3">
        <div className="min-w-56 flex-1">
          <ChoiceField
            label="Inventory"
            choices={Object.fromEntries(
              configurations.map(({ id, destination }) => [id, `${id} (${destination?.format ?? 'CSV'})`]),
            )}
            value={inventory.id}
            onChange={setChosen}
          />
        </div>
        <Button disabled={isOrc || !destination} loading={start.isPending} onClick={start.run}>
          <DatabaseZap aria-hidden />
          Index latest report
        </Button>
      </div>
      <p className="text-muted text-xs">
        {isOrc
          ? 'ORC reports cannot be indexed. Set up an inventory as CSV or Parquet.'
          : `${schedule?.frequency ?? 'Daily'} reports${isEnabled ? '' : ', turned off at the moment'}. The newest one is downloaded and read on this computer; until it is whole, the index stays as it is.`}
      </p>
    </div>
  );
}

/*
 * Shows the state of a bucket's S3 Metadata tables and switches them on or off. One reading of the
 * status feeds both parts, and the annotation table appears only once metadata is configured. Each
 * change asks the user first, then sends the request, then returns the message to show. The badges
 * and the switch follow the status that was read, not what was clicked.
 */
import type { MetadataTable, S3MetadataStatus } from '@corvane/bridge/bucket-settings/metadataTables.ts';
import { askToConfirm, Button, Section } from '../../ui/index.ts';
import { Fact, Facts } from '../setting/Facts.tsx';
import { SettingChanges } from '../setting/SettingChanges.tsx';
import { SettingReading } from '../setting/SettingReading.tsx';
import { SettingStatus } from '../setting/SettingStatus.tsx';
import { SettingSwitch } from '../setting/SettingSwitch.tsx';
import { StateBadge } from '../setting/StateBadge.tsx';
import { useSettingChange } from '../setting/useSettingChange.ts';
import { useEnableMetadata, useMetadataTables, useSwitchAnnotationTable } from './useMetadataTables.ts';

/**
 * Ends both questions that enable a table, so the user learns of the bills before agreeing. The
 * question about disabling leaves it out.
 */
const costs =
  'AWS bills their updates, storage and upkeep for as long as they exist, and Athena bills each query over them.';

/** The tables of a bucket's objects that AWS keeps up to date by itself, for queries in Athena. */
export function LiveMetadata({ bucketName }: { bucketName: string }) {
  const reading = useMetadataTables(bucketName);
  return (
    <Section title="Live S3 Metadata">
      <SettingReading
        reading={reading}
        what="S3 Metadata status"
        permission="s3:GetBucketMetadataTableConfiguration"
        loadingText="Loading S3 Metadata status..."
      >
        {(status) => (
          <SettingChanges>
            <MetadataTables bucketName={bucketName} status={status} />
            {status.configured && <AnnotationTable bucketName={bucketName} status={status} />}
          </SettingChanges>
        )}
      </SettingReading>
    </Section>
  );
}

interface Props {
  bucketName: string;
  status: S3MetadataStatus;
}

function MetadataTables({ bucketName, status: { configured, inventoryTable, journalTable } }: Props) {
  const enable = useEnableMetadata();
  const enabling = useSettingChange(async () => {
    // Has to come before the request, because `useEnableMetadata` sends `confirm: true` on the
    // strength of this answer.
    const isSure = await askToConfirm({
      title: 'Enable live S3 Metadata?',
      message: `AWS then keeps a table of all objects in ${bucketName}, and one of their changes. ${costs}`,
      confirmLabel: 'Enable',
    });
    // Returning nothing ends the change without a message; no request was sent.
    if (!isSure) return undefined;
    await enable({ bucketName });
    return { title: 'S3 Metadata enabled', message: 'AWS takes from minutes to hours to fill the tables.' };
  });
  // The button is there only while metadata is off. This part offers no way to switch it off
  // again.
  return (
    <SettingStatus
      title="Inventory and journal tables"
      badge={<StateBadge isOn={configured} />}
      action={
        !configured && (
          <Button variant="outline" loading={enabling.isPending} onClick={enabling.run}>
            Enable
          </Button>
        )
      }
    >
      <p className="text-muted">
        AWS lists the bucket's objects and their changes in tables, minutes after each change.
      </p>
      {configured && (
        <Facts>
          <Fact name="Inventory table">{describe(inventoryTable)}</Fact>
          <Fact name="Journal table">{describe(journalTable)}</Fact>
        </Facts>
      )}
    </SettingStatus>
  );
}

function AnnotationTable({ bucketName, status: { annotationTable } }: Props) {
  const switchTable = useSwitchAnnotationTable();
  // A table can be missing or be reported as `DISABLED`, and both count as off. Any other state
  // counts as on, even if the table has an error, which the fact below then shows.
  const isOn = annotationTable !== undefined && annotationTable.state !== 'DISABLED';
  // `enabled` is the state wanted, not the present one. It picks the question, goes out with the
  // request and words the title, so the three always agree.
  const change = useSettingChange(async (enabled: boolean) => {
    const isSure = await askToConfirm(
      enabled
        ? {
            title: 'Enable the annotation table?',
            message: `AWS then keeps a table of the annotations of all objects in ${bucketName}. ${costs}`,
            confirmLabel: 'Enable',
          }
        : {
            title: 'Disable the annotation table?',
            message: `AWS deletes the table of annotations of ${bucketName}. The annotations themselves stay.`,
            confirmLabel: 'Disable',
          },
    );
    if (!isSure) return undefined;
    await switchTable({ bucketName, enabled });
    return { title: `Annotation table ${enabled ? 'enabled' : 'disabled'}` };
  });
  return (
    <SettingSwitch
      title="Annotation table"
      description="One row for each annotation of an object."
      badge={<StateBadge isOn={isOn} />}
      isOn={isOn}
      isPending={change.isPending}
      onChange={change.run}
    >
      {isOn && <Facts>{<Fact name="Table">{describe(annotationTable)}</Fact>}</Facts>}
    </SettingSwitch>
  );
}

/**
 * An error comes before the status. A table without an error and with the status `ACTIVE` reads
 * “active”, one with neither reads “Unknown”, and no table at all reads “None”.
 */
function describe(table: MetadataTable | undefined): string {
  if (!table) return 'None';
  return table.error ?? table.status?.toLowerCase() ?? 'Unknown';
}

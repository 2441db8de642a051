/*
 * Reads and changes the maintenance that S3 Tables does for a table or for a whole bucket. The
 * service keeps a status beside nested settings; here both become one flat object with isOn, and
 * are taken apart again for writing. A change is checked, laid over what is read at that moment,
 * and then sent whole. Reading the health gathers four replies at once.
 */
import type {
  S3Tables,
  TableMaintenanceConfigurationValue,
  TableMaintenanceSettings,
} from '@aws-sdk/client-s3tables';
import type {
  FileRemovalSettings,
  TableAddress,
  TableHealth,
  UpdateBucketMaintenance,
  UpdateMaintenance,
  Upkeep,
} from '@corvane/bridge/cost/tables.ts';
import { messageOf } from '../../errors/messageOf.ts';
import { requireInput } from '../../requests/inputs.ts';
import { isRecord } from '../../requests/isRecord.ts';

const addressOf = ({ tableBucketArn: tableBucketARN, namespace, name }: TableAddress) => ({
  tableBucketARN,
  namespace,
  name,
});

/** What a table is, which upkeep it gets, and how that went last. */
export async function readTableHealth(client: S3Tables, table: TableAddress): Promise<TableHealth> {
  const address = addressOf(table);
  // An error in any of the first three fails the whole reading. The fourth turns its error into a
  // value, so it cannot.
  const [facts, upkeep, jobs, fileRemoval] = await Promise.all([
    client.getTable(address),
    readUpkeep(client, table),
    client.getTableMaintenanceJobStatus(address),
    // Who may see the table may not always see what holds for the whole bucket.
    readFileRemoval(client, table.tableBucketArn).then(
      (fileRemoval) => ({ fileRemoval }),
      (error: unknown) => ({ fileRemovalProblem: messageOf(error) }),
    ),
  ]);
  // The spread below brings in either fileRemoval or fileRemovalProblem, never both.
  return {
    format: facts.format,
    createdAt: facts.createdAt?.toISOString(),
    modifiedAt: facts.modifiedAt?.toISOString(),
    compaction: settingsOf(upkeep, 'icebergCompaction'),
    snapshots: settingsOf(upkeep, 'icebergSnapshotManagement'),
    ...fileRemoval,
    jobs: Object.fromEntries(
      Object.entries(jobs.status ?? {}).map(([kind, { status = '', lastRunTimestamp, failureMessage }]) => [
        kind,
        { status, lastRun: lastRunTimestamp?.toISOString(), failure: failureMessage },
      ]),
    ),
  };
}

type UpkeepByKind = Partial<Record<string, TableMaintenanceConfigurationValue>>;

async function readUpkeep(client: S3Tables, table: TableAddress): Promise<UpkeepByKind> {
  return (await client.getTableMaintenanceConfiguration(addressOf(table))).configuration ?? {};
}

function settingsOf(upkeep: UpkeepByKind, kind: UpdateMaintenance['kind']) {
  const { status, settings } = upkeep[kind] ?? {};
  // isOn comes last so that no setting can cover it. A kind without configuration gives just isOn:
  // false.
  return { ...settings?.[kind], isOn: status === 'enabled' };
}

async function readFileRemoval(
  client: S3Tables,
  tableBucketARN: string,
): Promise<Upkeep<FileRemovalSettings>> {
  const { configuration } = await client.getTableBucketMaintenanceConfiguration({ tableBucketARN });
  const { status, settings } = configuration?.icebergUnreferencedFileRemoval ?? {};
  return { ...settings?.icebergUnreferencedFileRemoval, isOn: status === 'enabled' };
}

/** Changes a kind of upkeep. S3 replaces its settings as a whole, so those that stay are sent along as they are now. */
export async function updateUpkeep(client: S3Tables, { kind, change, ...table }: UpdateMaintenance) {
  // The kind comes with the request and also serves as a key of the settings, so its type alone is
  // not relied on.
  requireInput(
    kind === 'icebergCompaction' || kind === 'icebergSnapshotManagement',
    'This kind of upkeep is not known',
  );
  checkChange(change);
  // Later fields win: { targetFileSizeMB: 512, strategy: 'sort', isOn: true } with a change to 256
  // keeps the strategy and stays on. isOn is split off because it is sent as the status.
  const { isOn, ...settings } = { ...settingsOf(await readUpkeep(client, table), kind), ...change };
  await client.putTableMaintenanceConfiguration({
    ...addressOf(table),
    type: kind,
    value: {
      status: isOn ? 'enabled' : 'disabled',
      settings: { [kind]: settings } as unknown as TableMaintenanceSettings,
    },
  });
  return {};
}

/** Changes when files are removed that no snapshot uses, for all tables of a bucket. */
export async function updateFileRemoval(
  client: S3Tables,
  { tableBucketArn, change }: UpdateBucketMaintenance,
) {
  checkChange(change);
  // The error is not caught here, unlike in readTableHealth: without the current settings, those
  // not named in the change would be lost.
  const { isOn, ...settings } = { ...(await readFileRemoval(client, tableBucketArn)), ...change };
  await client.putTableBucketMaintenanceConfiguration({
    tableBucketARN: tableBucketArn,
    type: 'icebergUnreferencedFileRemoval',
    value: {
      status: isOn ? 'enabled' : 'disabled',
      settings: { icebergUnreferencedFileRemoval: settings },
    },
  });
  return {};
}

function checkChange(change: unknown): void {
  requireInput(isRecord(change) && Object.keys(change).length > 0, 'Nothing was changed');
  // Only numbers are judged: 256 passes, while 0, -1 and 1.5 are refused. Other values, such as
  // isOn, pass through.
  for (const value of Object.values(change))
    requireInput(
      typeof value !== 'number' || (Number.isSafeInteger(value) && value > 0),
      'The settings of an upkeep are whole numbers above 0',
    );
}

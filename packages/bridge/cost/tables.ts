import { request } from '../declare.ts';
import type { Answer } from '../failure.ts';
import type { PageAnswer, PageRequest } from '../workbench/pages.ts';
import type { TableColumn, TableCompression } from './glue.ts';

/** A bucket for tables alone. Times are ISO texts. */
export interface TableBucket {
  arn: string;
  name: string;
  /** "customer", or "aws" for what AWS keeps in it by itself. */
  type?: string | undefined;
  ownerAccountId?: string | undefined;
  createdAt?: string | undefined;
}

export interface TableAddress {
  region: string;
  tableBucketArn: string;
  namespace: string;
  name: string;
}

interface StoredTable {
  namespace: string;
  name: string;
  type?: string | undefined;
  createdAt?: string | undefined;
  modifiedAt?: string | undefined;
}

/** Joins small files into such of a size, in MB. */
interface CompactionSettings {
  targetFileSizeMB?: number | undefined;
  strategy?: string | undefined;
}

/** Removes a snapshot once it is older, unless no more than so many are left. */
interface SnapshotSettings {
  minSnapshotsToKeep?: number | undefined;
  maxSnapshotAgeHours?: number | undefined;
}

/** Removes files that no snapshot uses after so many days, and what was so removed after some more. */
export interface FileRemovalSettings {
  unreferencedDays?: number | undefined;
  nonCurrentDays?: number | undefined;
}

export type Upkeep<Settings> = Settings & { isOn: boolean };

/** How the last run of a kind of upkeep went. */
interface UpkeepJob {
  /** "Not_Yet_Run", "Successful", "Failed" or "Disabled". */
  status: string;
  lastRun?: string | undefined;
  failure?: string | undefined;
}

export interface TableHealth {
  format?: string | undefined;
  createdAt?: string | undefined;
  modifiedAt?: string | undefined;
  compaction: Upkeep<CompactionSettings>;
  snapshots: Upkeep<SnapshotSettings>;
  /** It holds for all tables of the bucket. Missing where it may not be read, with the reason. */
  fileRemoval?: Upkeep<FileRemovalSettings> | undefined;
  fileRemovalProblem?: string | undefined;
  /** By what they do, as in "icebergCompaction". */
  jobs: Record<string, UpkeepJob>;
}

/** What is to be changed of an upkeep; all else of it stays. */
type UpkeepChange = { confirm: true } & (
  | { kind: 'icebergCompaction'; change: Partial<Upkeep<CompactionSettings>> }
  | { kind: 'icebergSnapshotManagement'; change: Partial<Upkeep<SnapshotSettings>> }
);
export type UpdateMaintenance = TableAddress & UpkeepChange;

export interface UpdateBucketMaintenance {
  region: string;
  tableBucketArn: string;
  change: Partial<Upkeep<FileRemovalSettings>>;
  confirm: true;
}

/** What some objects of a folder tell of a table that is to be made over it. */
export interface InferredTable {
  format: 'CSV' | 'TSV' | 'JSON' | 'PARQUET';
  columns: TableColumn[];
  /** For CSV and TSV. */
  headerLines: number;
  fieldDelimiter?: string | undefined;
  /** Values stand in quotes. */
  isQuoted: boolean;
  compression: TableCompression;
  /** The keys of the objects that were looked at. */
  sampledKeys: string[];
  /** What the user should know before making the table. */
  warnings: string[];
}

/** What is known of a table of the Glue catalog, and what its objects hold. */
export interface AuditedTable {
  /** Sampled: `found` tells what the objects hold. Skipped: their format cannot be looked into. */
  state: 'sampled' | 'empty' | 'skipped';
  columns: TableColumn[];
  found: TableColumn[];
}

/** S3 Tables, and tables over the objects of a folder. */
export const tableRequests = {
  zavuTablesListBuckets: request<
    PageRequest & { prefix?: string | undefined },
    PageAnswer<{ buckets: TableBucket[] }>
  >('zavu:tables:listBuckets', 'reads'),
  zavuTablesListNamespaces: request<
    PageRequest & { tableBucketArn: string },
    PageAnswer<{ namespaces: { name: string }[] }>
  >('zavu:tables:listNamespaces', 'reads'),
  zavuTablesListTables: request<
    PageRequest & { tableBucketArn: string; namespace?: string | undefined },
    PageAnswer<{ tables: StoredTable[] }>
  >('zavu:tables:listTables', 'reads'),
  zavuTablesGetHealth: request<TableAddress, Answer<TableHealth>>('zavu:tables:getHealth', 'reads'),
  zavuTablesUpdateMaintenance: request<UpdateMaintenance, Answer>('zavu:tables:updateMaintenance', 'checked'),
  zavuTablesUpdateBucketMaintenance: request<UpdateBucketMaintenance, Answer>(
    'zavu:tables:updateBucketMaintenance',
    'checked',
  ),
  zavuLakehouseInferPrefix: request<{ bucketName: string; prefix: string }, Answer<InferredTable>>(
    'zavu:lakehouse:inferPrefix',
    'reads',
  ),
  zavuLakehouseCatalogHygiene: request<
    { region: string; database: string; table: string },
    Answer<AuditedTable>
  >('zavu:lakehouse:catalogHygiene', 'reads'),
};

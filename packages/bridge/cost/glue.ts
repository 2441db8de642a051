import { request } from '../declare.ts';
import type { Answer } from '../failure.ts';

export interface CatalogDatabase {
  name?: string | undefined;
  description?: string | undefined;
  locationUri?: string | undefined;
}

/** Times are ISO texts. */
interface CatalogTable {
  name?: string | undefined;
  /** Where its objects lie. */
  location?: string | undefined;
  tableType?: string | undefined;
  /** The format of its objects, such as "csv". */
  classification?: string | undefined;
}

export interface TableColumn {
  name: string;
  type: string;
  comment?: string | undefined;
}

/** A column as Glue tells of it. */
export type CatalogColumn = { [Field in keyof TableColumn]?: string | undefined };

export interface CatalogTableDetails extends CatalogTable {
  columns: CatalogColumn[];
  partitionKeys: CatalogColumn[];
  inputFormat?: string | undefined;
  outputFormat?: string | undefined;
  serializationLibrary?: string | undefined;
  parameters?: Record<string, string> | undefined;
}

export const tableFormats = ['CSV', 'TSV', 'JSON', 'PARQUET', 'ORC'] as const;
export type TableFormat = (typeof tableFormats)[number];

export const tableCompressions = ['NONE', 'GZIP', 'BZIP2'] as const;
export type TableCompression = (typeof tableCompressions)[number];

/** A table over all objects of a folder. */
export interface CreateTableRequest {
  region: string;
  database: string;
  tableName: string;
  /** As in s3://bucket/folder/. */
  s3Location: string;
  format: TableFormat;
  columns: TableColumn[];
  /** Columns whose values stand in the folders' names. */
  partitionKeys?: TableColumn[] | undefined;
  /** For CSV and TSV. */
  fieldDelimiter?: string | undefined;
  /** For CSV: values can stand in quotes, with the delimiter in them. Athena reads their columns as text. */
  isQuoted?: boolean | undefined;
  /** How many lines at the beginning of each CSV or TSV file hold no data; 1 unless given. */
  skipHeader?: number | undefined;
  /** For CSV, TSV and JSON: AUTO, as without it, looks at some objects. */
  compression?: TableCompression | 'AUTO' | undefined;
}

export interface CreatedTable {
  compression: TableCompression;
  /** The compression was found by looking at objects. */
  compressionDetected: boolean;
  warning?: string | undefined;
}

interface TableAddress {
  region: string;
  database: string;
  name: string;
}

/** The Glue catalog, which tells Athena what objects hold. */
export const glueRequests = {
  glueListDatabases: request<{ region: string }, Answer<{ databases: CatalogDatabase[] }>>(
    'glue:listDatabases',
    'reads',
  ),
  glueCreateDatabase: request<{ region: string; name: string; description?: string | undefined }, Answer>(
    'glue:createDatabase',
    'changes',
  ),
  /** Answers with the fields as Glue names them. */
  glueGetDatabase: request<{ region: string; name: string }, Answer<{ database: Record<string, unknown> }>>(
    'glue:getDatabase',
    'reads',
  ),
  glueListTables: request<
    { region: string; database: string },
    Answer<{
      tables: (CatalogTable & { createdTime?: string | undefined; updatedTime?: string | undefined })[];
    }>
  >('glue:listTables', 'reads'),
  glueGetTable: request<TableAddress, Answer<{ table: CatalogTableDetails }>>('glue:getTable', 'reads'),
  glueCreateTableFromS3Prefix: request<CreateTableRequest, Answer<CreatedTable>>(
    'glue:createTableFromS3Prefix',
    'changes',
  ),
  glueDeleteTable: request<TableAddress, Answer>('glue:deleteTable', 'changes'),
};

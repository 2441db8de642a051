/*
 * Turns a request for a new table into the TableInput that Glue stores. The format selects a
 * descriptor, which says how files are split and which serde parses them; a quoted CSV gets
 * another serde than a plain one. Name, columns, location and partition keys come from the
 * request, and the table parameters record format, header lines and compression. Nothing here
 * calls AWS, so the result depends on the arguments alone.
 */
import type { Column, SerDeInfo, StorageDescriptor, TableInput } from '@aws-sdk/client-glue';
import type {
  CreateTableRequest,
  TableColumn,
  TableCompression,
  TableFormat,
} from '@corvane/bridge/cost/glue.ts';

/**
 * The SDK leaves SerdeInfo optional; here it is required, so that a descriptor without a serde
 * does not compile.
 */
type FormatDescriptor = Pick<StorageDescriptor, 'InputFormat' | 'OutputFormat'> & { SerdeInfo: SerDeInfo };

const textFiles = {
  InputFormat: 'org.apache.hadoop.mapred.TextInputFormat',
  OutputFormat: 'org.apache.hadoop.hive.ql.io.HiveIgnoreKeyTextOutputFormat',
};

/**
 * The serde gets the same delimiter under both keys: for a semicolon, both hold ';'.
 */
const delimitedText = (delimiter: string): FormatDescriptor => ({
  ...textFiles,
  SerdeInfo: {
    SerializationLibrary: 'org.apache.hadoop.hive.serde2.lazy.LazySimpleSerDe',
    Parameters: { 'field.delim': delimiter, 'serialization.format': delimiter },
  },
});

/** It reads a value in quotes as one, whatever is in it. */
const quotedText = (delimiter: string): FormatDescriptor => ({
  ...textFiles,
  SerdeInfo: {
    SerializationLibrary: 'org.apache.hadoop.hive.serde2.OpenCSVSerde',
    Parameters: { separatorChar: delimiter, quoteChar: '"', escapeChar: '\\' },
  },
});

/**
 * The Record type makes the compiler ask for an entry as soon as TableFormat gains a format. Only
 * the two delimited formats look at the delimiter; the others ignore it.
 */
const descriptors: Record<TableFormat, (fieldDelimiter: string | undefined) => FormatDescriptor> = {
  CSV: (delimiter = ',') => delimitedText(delimiter),
  // The tab is only a default: a TSV request that brings its own fieldDelimiter is split at that
  // one.
  TSV: (delimiter = '\t') => delimitedText(delimiter),
  // The serde expects one JSON object on each line. With this parameter, a line that is not valid
  // JSON does not make the whole query fail.
  JSON: () => ({
    ...textFiles,
    SerdeInfo: {
      SerializationLibrary: 'org.openx.data.jsonserde.JsonSerDe',
      Parameters: { 'ignore.malformed.json': 'true' },
    },
  }),
  // Parquet and ORC files carry their own structure, so they need their own input and output
  // formats instead of the text ones.
  PARQUET: () => ({
    InputFormat: 'org.apache.hadoop.hive.ql.io.parquet.MapredParquetInputFormat',
    OutputFormat: 'org.apache.hadoop.hive.ql.io.parquet.MapredParquetOutputFormat',
    SerdeInfo: {
      SerializationLibrary: 'org.apache.hadoop.hive.ql.io.parquet.serde.ParquetHiveSerDe',
      Parameters: { 'serialization.format': '1' },
    },
  }),
  ORC: () => ({
    InputFormat: 'org.apache.hadoop.hive.ql.io.orc.OrcInputFormat',
    OutputFormat: 'org.apache.hadoop.hive.ql.io.orc.OrcOutputFormat',
    SerdeInfo: { SerializationLibrary: 'org.apache.hadoop.hive.ql.io.orc.OrcSerde', Parameters: {} },
  }),
};

/** What Glue is told of a table over a folder, for Athena to read the objects there. */
export function tableInput(request: CreateTableRequest, compression: TableCompression): TableInput {
  const { tableName, s3Location, format, columns, partitionKeys = [], skipHeader = 1 } = request;
  // Only delimited text can begin with header lines. CSV with skipHeader 2 gets the property '2',
  // as text because Glue parameters are strings; JSON with skipHeader 2 gets none, and neither
  // does CSV with 0.
  const hasHeader = (format === 'CSV' || format === 'TSV') && skipHeader > 0;
  const isCompressed = compression !== 'NONE';
  // Spreading false adds no key, so the header count and compressionType are absent when they do
  // not apply, rather than present with an empty value. With 'NONE', Compressed is false and
  // compressionType is missing.
  return {
    Name: tableName,
    TableType: 'EXTERNAL_TABLE',
    StorageDescriptor: {
      Columns: columns.map(columnInput),
      Location: folderLocation(s3Location),
      Compressed: isCompressed,
      StoredAsSubDirectories: false,
      ...(format === 'CSV' && request.isQuoted
        ? quotedText(request.fieldDelimiter ?? ',')
        : descriptors[format](request.fieldDelimiter)),
    },
    PartitionKeys: partitionKeys.map((key) =>
      columnInput({ ...key, name: key.name.trim(), type: key.type.trim() }),
    ),
    Parameters: {
      classification: format.toLowerCase(),
      typeOfData: 'file',
      ...(hasHeader && { 'skip.header.line.count': String(skipHeader) }),
      ...(isCompressed && { compressionType: compression.toLowerCase() }),
    },
  };
}

const columnInput = ({ name: Name, type: Type, comment: Comment }: TableColumn): Column => ({
  Name,
  Type,
  Comment,
});

export function folderLocation(s3Location: string): string {
  return s3Location.endsWith('/') ? s3Location : `${s3Location}/`;
}

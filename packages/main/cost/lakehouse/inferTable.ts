/*
 * Samples files of a folder, takes the format of the first as that of the table, and infers the
 * columns from sampled files that share it. Parquet columns come from the first file alone, while
 * JSON and delimited text are typed by the values of all files alike. An empty folder or an
 * unusable file ends the work with an error; lesser problems are gathered as warnings beside the
 * result.
 */
import type { S3Client } from '@aws-sdk/client-s3';
import type { InferredTable } from '@corvane/bridge/cost/tables.ts';
import { requireInput } from '../../requests/inputs.ts';
import { compressionFromKey } from '../catalog/compression.ts';
import { canBeNames, columnNames, typeColumns } from './columnTypes.ts';
import { readParquetColumns } from './parquetColumns.ts';
import { type SampledFile, sampleFolder } from './sampleFolder.ts';
import { readDelimited, readJsonLines, textOf } from './textRows.ts';

type Content = Pick<InferredTable, 'format' | 'columns'> & Partial<InferredTable>;

/** Finds out from some files of a folder which table can be made over it. */
export async function inferTable(
  client: () => S3Client,
  bucket: string,
  folder: string,
): Promise<InferredTable> {
  // The slash keeps neighbours out: orders becomes orders/, which does not match orders-old/. An
  // empty folder stays empty and means the whole bucket.
  const prefix = folder && !folder.endsWith('/') ? `${folder}/` : folder;
  const files = await sampleFolder(client, bucket, prefix);
  const [first] = files;
  requireInput(first, 'There are no files with data in this folder', 'EmptyFolder');
  const format = formatOf(first);
  // This looks at every sampled file, so a single one that is neither text nor Parquet fails the
  // whole request.
  const alike = files.filter((file) => formatOf(file) === format);
  const content: Content =
    format === 'PARQUET'
      ? { format, columns: await readParquetColumns(client, { bucket, ...first }) }
      : format === 'JSON'
        ? inferJson(alike)
        : inferDelimited(alike);
  const warnings = [...(content.warnings ?? [])];
  if (alike.length < files.length)
    warnings.push(
      'The folder has files of several formats. A query reads all of them as one, so keep others elsewhere.',
    );
  // Only the path below the folder counts, and only its directories: day=1/a.json matches, a file
  // named a=b.csv does not.
  if (/(^|\/)[^/=]+=[^/]+\//.test(first.key.slice(prefix.length)))
    warnings.push(
      'Its folders are named like partitions, as in year=2026/. Their values are no columns unless you name them below.',
    );
  if (
    format !== 'PARQUET' &&
    alike.some(({ key, isGzip }) => isGzip !== (compressionFromKey(key) === 'GZIP'))
  )
    warnings.push(
      'Athena unpacks the files whose names end in .gz, and no others. These are not all named so.',
    );
  // The order matters: what the content says of header lines and quotes replaces the defaults, and
  // the merged warnings replace its own.
  return {
    headerLines: 0,
    isQuoted: false,
    ...content,
    compression: first.isGzip && format !== 'PARQUET' ? 'GZIP' : 'NONE',
    sampledKeys: files.map(({ key }) => key),
    warnings,
  };
}

function formatOf({ key, start }: SampledFile): 'PARQUET' | 'JSON' | 'CSV' {
  // Has to come before the search for zero bytes, since Parquet is binary and would be refused
  // there.
  if (start.subarray(0, 4).toString('latin1') === 'PAR1') return 'PARQUET';
  requireInput(!start.includes(0), `${key} is neither text nor Parquet`, 'UnknownFormat');
  // Takes the first character that is no white space. If there is none, it is undefined and the
  // file passes as CSV.
  const [beginning] = start.subarray(0, 1000).toString().trimStart();
  requireInput(
    beginning !== '[',
    `${key} is one JSON list. Athena reads JSON only with one object on each line`,
    'UnknownFormat',
  );
  return beginning === '{' ? 'JSON' : 'CSV';
}

function inferJson(files: readonly SampledFile[]): Content {
  const objects = files.flatMap((file) => readJsonLines(textOf(file)));
  // The names of all objects together, in the order they first appear. An object without one of
  // them gets an empty value, which has no say in the type.
  const names = [...new Set(objects.flatMap((object) => [...object.keys()]))];
  const rows = objects.map((object) => names.map((name) => object.get(name) ?? ''));
  // Values are found by these names, so they stay as they are.
  return { format: 'JSON', columns: typeColumns(names, rows) };
}

function inferDelimited(files: readonly SampledFile[]): Content {
  const tables = files.map((file) => readDelimited(textOf(file)));
  // The first sampled file always shares its own format, so there is at least one table. Its
  // delimiter and first row speak for all files.
  const { delimiter, rows: firstRows } = tables[0]!;
  const [header = []] = firstRows;
  const hasHeader = canBeNames(header);
  const names = columnNames(hasHeader ? header : header.map(() => ''));
  const rows = tables.flatMap((table) => table.rows.slice(hasHeader ? 1 : 0));
  const isQuoted = tables.some((table) => table.isQuoted);
  const columns = typeColumns(names, rows);
  const warnings: string[] = [];
  // Without a header each table yields the same text here, so only differing row lengths can cause
  // the warning.
  const headers = new Set(tables.map((table) => (hasHeader ? table.rows[0]! : header).join('\n')));
  if (headers.size > 1 || rows.some((row) => row.length !== header.length))
    warnings.push(
      'Not all rows have the same columns. Athena goes by their order, so values can end up under a wrong name.',
    );
  if (isQuoted)
    warnings.push(
      'Values stand in quotes. Athena reads all columns of such files as text: convert them in queries, as in CAST(price AS double).',
    );
  if (rows.some((row) => row.some((cell) => cell.includes('\n'))))
    warnings.push('Some values have line breaks, where Athena begins a new row.');
  // Quoted values with tabs between them are reported as CSV, with the tab as fieldDelimiter.
  return {
    format: delimiter === '\t' && !isQuoted ? 'TSV' : 'CSV',
    fieldDelimiter: delimiter,
    columns: isQuoted ? columns.map(({ name }) => ({ name, type: 'string' })) : columns,
    headerLines: hasHeader ? 1 : 0,
    isQuoted,
    warnings,
  };
}

/*
 * Checks a query and translates it into the input of SelectObjectContent. Whatever is wrong is
 * thrown by requireInput, before a request is made. What the query leaves out is filled in: CSV is
 * read, JSON is written, and no compression is assumed. The chosen output format is returned
 * beside the input, for the reply.
 */
import type { SelectObjectContentCommandInput } from '@aws-sdk/client-s3';
import type {
  SelectCompression,
  SelectInputFormat,
  SelectOutputFormat,
  SelectQuery,
} from '@corvane/bridge/cost/queries.ts';
import { isFilled, isKey, isText, requireInput } from '../../requests/inputs.ts';

/**
 * The choices have to be in upper case, since choiceOf compares them with the given text in upper
 * case.
 */
const inputFormats: readonly SelectInputFormat[] = ['CSV', 'JSON', 'PARQUET'];
const outputFormats: readonly SelectOutputFormat[] = ['CSV', 'JSON'];
const compressions: readonly SelectCompression[] = ['NONE', 'GZIP', 'BZIP2'];

/**
 * Makes bucket and key certain, which the SDK's type leaves optional, so that selectObject can use
 * them for HeadObject as well.
 */
export interface SelectInput extends SelectObjectContentCommandInput {
  Bucket: string;
  Key: string;
}

export function requireObject({ bucketName, key }: { bucketName: unknown; key: unknown }): void {
  requireInput(isFilled(bucketName) && isKey(key), 'bucketName and key are required');
}

/** Makes of a query what S3 is sent, or says what is wrong with it. */
export function toSelectInput(query: SelectQuery): { input: SelectInput; format: SelectOutputFormat } {
  requireObject(query);
  requireInput(isFilled(query.expression), 'SQL expression is required');
  // Only null and undefined get the default. "csv" becomes CSV, while 5 gives undefined and is
  // refused below.
  const stored = choiceOf(query.inputFormat ?? 'CSV', inputFormats);
  const format = choiceOf(query.outputFormat ?? 'JSON', outputFormats);
  const compression = choiceOf(query.compressionType ?? 'NONE', compressions);
  requireInput(stored, 'Input format must be CSV, JSON, or Parquet');
  requireInput(format, 'Output format must be CSV or JSON');
  requireInput(compression, `Unsupported compression type: ${query.compressionType}`);
  // Spreading false adds nothing, so exactly one input format is set. A compression named for
  // Parquet is dropped without an error, and any JSON type but LINES counts as DOCUMENT.
  return {
    format,
    input: {
      Bucket: query.bucketName,
      Key: query.key,
      ExpressionType: 'SQL',
      Expression: query.expression,
      InputSerialization: {
        ...(stored === 'CSV' && { CSV: csvOptions(query.csvConfig) }),
        ...(stored === 'JSON' && { JSON: { Type: query.jsonType === 'LINES' ? 'LINES' : 'DOCUMENT' } }),
        ...(stored === 'PARQUET' && { Parquet: {} }),
        ...(stored !== 'PARQUET' && compression !== 'NONE' && { CompressionType: compression }),
      },
      OutputSerialization: { [format]: {} },
    },
  };
}

/** The choice that is meant, in whatever case it was written. */
function choiceOf<Choice extends string>(given: unknown, choices: readonly Choice[]): Choice | undefined {
  // isText comes first because a number has no toUpperCase.
  return choices.find((choice) => isText(given) && choice === given.toUpperCase());
}

function csvOptions(config: SelectQuery['csvConfig']) {
  const { fileHeaderInfo, fieldDelimiter, recordDelimiter, quoteCharacter } = config ?? {};
  // Unlike the formats above, an empty text gets the default here too.
  return {
    FileHeaderInfo: fileHeaderInfo || 'USE',
    FieldDelimiter: fieldDelimiter || ',',
    RecordDelimiter: recordDelimiter || '\n',
    ...(quoteCharacter && { QuoteCharacter: quoteCharacter }),
  } as const;
}

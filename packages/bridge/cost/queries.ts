import { request } from '../declare.ts';
import type { Answer, CodedFailure } from '../failure.ts';
import type { ObjectAddress } from '../objects/browsing.ts';

export type SelectInputFormat = 'CSV' | 'JSON' | 'PARQUET';
export type SelectOutputFormat = 'CSV' | 'JSON';
export type SelectCompression = 'NONE' | 'GZIP' | 'BZIP2';

/** What an object is asked with S3 Select. */
export interface SelectQuery extends ObjectAddress {
  expression: string;
  /** CSV unless given. */
  inputFormat?: SelectInputFormat | undefined;
  /** JSON unless given. */
  outputFormat?: SelectOutputFormat | undefined;
  /** How the object is stored; nothing for Parquet, which compresses itself. */
  compressionType?: SelectCompression | undefined;
  csvConfig?:
    | {
        /** USE, as without it: the first line holds the columns' names. */
        fileHeaderInfo?: 'USE' | 'IGNORE' | 'NONE' | undefined;
        fieldDelimiter?: string | undefined;
        recordDelimiter?: string | undefined;
        quoteCharacter?: string | undefined;
      }
    | undefined;
  /** LINES for a value on each line. Otherwise a value may stand on several. */
  jsonType?: 'LINES' | 'DOCUMENT' | undefined;
}

interface SelectedRecords {
  /** Text in UTF-8, one record after the other, as a Blob, which crosses without holding up the window. */
  records: Blob;
  format: SelectOutputFormat;
  /** There was more than is answered. */
  truncated: boolean;
}

export interface SelectFailure extends CodedFailure {
  /** Not the query is wrong: this account or object cannot be asked. */
  serviceLimitation?: 'S3SelectUnavailable' | undefined;
  /** What AWS has said itself, and how its support finds the request. */
  serviceError?: string | undefined;
  serviceRequestId?: string | undefined;
  serviceExtendedRequestId?: string | undefined;
}

/** What tells how an object is to be read. */
export interface QueriedObject {
  size: number;
  /** Empty where the object has none. */
  contentType: string;
  /** ISO 8601. */
  lastModified?: string | undefined;
  storageClass?: string | undefined;
  detectedFormat: SelectInputFormat | null;
  compressionHint?: Exclude<SelectCompression, 'NONE'> | undefined;
}

/** Queries of a single object with S3 Select. */
export const queryRequests = {
  getObjectInfo: request<ObjectAddress, Answer<QueriedObject>>('getObjectInfo', 'reads'),
  s3Select: request<SelectQuery, ({ success: true } & SelectedRecords) | SelectFailure>('s3Select', 'reads'),
};

/*
 * Creates an external table in Glue after settling which compression to record for its files. That
 * is fixed by the format, chosen in the request, or found by sampling the folder, in this order.
 * The answer tells the window which it was and whether files were seen.
 */
import type { Glue } from '@aws-sdk/client-glue';
import type { S3Client } from '@aws-sdk/client-s3';
import {
  type CreatedTable,
  type CreateTableRequest,
  type TableCompression,
  tableCompressions,
} from '@corvane/bridge/cost/glue.ts';
import { messageOf } from '../../errors/messageOf.ts';
import { requireInput } from '../../requests/inputs.ts';
import { detectPrefixCompression } from './compression.ts';
import { folderLocation, tableInput } from './tableInput.ts';

/** Makes a table over all objects of a folder. The request must have been checked. */
export async function createTable(
  glue: Glue,
  client: () => S3Client,
  request: CreateTableRequest,
): Promise<CreatedTable> {
  // Must precede the creation, since the compression goes into the table's definition. An
  // unsupported one throws here, before Glue is asked.
  const created = await chooseCompression(client, request);
  await glue.createTable({
    DatabaseName: request.database,
    TableInput: tableInput(request, created.compression),
  });
  return created;
}

async function chooseCompression(
  client: () => S3Client,
  { format, s3Location, compression = 'AUTO' }: CreateTableRequest,
): Promise<CreatedTable> {
  // These compress parts of each file, and say so there.
  if (format === 'PARQUET' || format === 'ORC') return { compression: 'NONE', compressionDetected: false };
  if (compression !== 'AUTO') {
    requireInput(isCompression(compression), `Unsupported compression: ${compression}`);
    return { compression, compressionDetected: false };
  }
  try {
    // Samples the folder's address, not the raw location, so orders does not take in orders-old.
    const sample = await detectPrefixCompression(client, folderLocation(s3Location));
    return {
      compression: sample.compression,
      compressionDetected: sample.sampledKeys > 0,
      ...(sample.mixed && {
        warning:
          'The prefix mixes compressed and uncompressed files; Athena decompresses each file by its extension.',
      }),
    };
  } catch (error) {
    // Sampling is only a help, so its failure becomes a warning and the table is still made, as
    // uncompressed.
    return {
      compression: 'NONE',
      compressionDetected: false,
      warning: `Could not sample objects to detect compression (${messageOf(error) || 'unknown error'}).`,
    };
  }
}

const isCompression = (compression: string): compression is TableCompression =>
  tableCompressions.some((known) => known === compression);

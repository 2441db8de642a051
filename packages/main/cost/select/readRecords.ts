import { StringDecoder } from 'node:string_decoder';
import type { SelectObjectContentEventStream } from '@aws-sdk/client-s3';
import { codedError } from '../../errors/codedError.ts';

/** How much of a result is read, in UTF-16 units. */
export const longestResult = 10 * 1024 ** 2;

/**
 * Puts the records of a result together, up to the last whole line that fits. Whoever calls it ends the stream, of which the
 * rest is not read then.
 */
export async function readRecords(
  events: AsyncIterable<SelectObjectContentEventStream>,
): Promise<{ records: string; truncated: boolean }> {
  const decoder = new StringDecoder('utf8');
  let records = '';
  let hasEnded = false;
  for await (const { Records, End } of events) {
    if (End) hasEnded = true;
    if (!Records?.Payload) continue;
    records += decoder.write(Records.Payload);
    if (records.length > longestResult) return { records: cut(records), truncated: true };
  }
  if (!hasEnded) throw unfinished(records);
  return { records, truncated: false };
}

function cut(records: string): string {
  const lineEnd = records.lastIndexOf('\n', longestResult - 1);
  return records.slice(0, lineEnd > 0 ? lineEnd + 1 : longestResult);
}

/** Some servers answer a wrong query as if all were well, and then say what is wrong where the records should be. */
function unfinished(records: string): Error {
  const lastWords = records.trim().slice(-500);
  return codedError(
    'UnfinishedResult',
    `The server broke off its answer.${lastWords && ` The last that it sent: ${lastWords}`}`,
  );
}

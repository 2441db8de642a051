import { HeadObjectCommand, type S3Client, SelectObjectContentCommand } from '@aws-sdk/client-s3';
import { codedError } from '../../errors/codedError.ts';
import { readRecords } from './readRecords.ts';
import type { SelectInput } from './selectInput.ts';

/** For how many minutes a server may say nothing. S3 itself lets hear of it every few seconds. */
const longestSilence = 5;

/** Runs a query on an object where it lies. */
export async function selectObject(
  client: () => S3Client,
  input: SelectInput,
): Promise<{ records: Blob; truncated: boolean }> {
  await refuseArchived(client, input);
  const end = new AbortController();
  const timer = setTimeout(() => end.abort(silence()), longestSilence * 60_000);
  try {
    const { Payload } = await client().send(new SelectObjectContentCommand(input), {
      abortSignal: end.signal,
    });
    const { records, truncated } = await readRecords(heard(Payload ?? [], () => timer.refresh()));
    return { records: new Blob([records]), truncated };
  } catch (error) {
    throw end.signal.aborted ? end.signal.reason : error;
  } finally {
    clearTimeout(timer);
    end.abort();
  }
}

async function* heard<Event>(events: AsyncIterable<Event> | Iterable<Event>, onEvent: () => void) {
  for await (const event of events) {
    onEvent();
    yield event;
  }
}

const silence = () =>
  codedError('TimeoutError', `Nothing has come from the server for ${longestSilence} minutes.`);

/** Spares a query that is billed and can only fail. */
async function refuseArchived(client: () => S3Client, { Bucket, Key }: SelectInput): Promise<void> {
  const found = await client()
    .send(new HeadObjectCommand({ Bucket, Key }))
    // S3 says itself what is wrong with the query then.
    .catch(() => undefined);
  const { StorageClass: storageClass = '', ArchiveStatus: tier = '' } = found ?? {};
  const isTierArchived = storageClass === 'INTELLIGENT_TIERING' && /^(DEEP_)?ARCHIVE_ACCESS$/.test(tier);
  if (!isTierArchived && !/^(GLACIER|DEEP_ARCHIVE|REDUCED_REDUNDANCY)$/.test(storageClass)) return;
  throw codedError(
    'InvalidObjectState',
    `S3 Select is not available for objects in ${storageClass}${isTierArchived ? ` (${tier})` : ''} storage class or access tier. Restore or move the object to a supported storage class first.`,
  );
}

import type { CrossProfileTransferJob } from '@corvane/bridge/cross-profile/transferJob.ts';
import { listBehind } from '../../s3/listing/listBehind.ts';
import { listHistories } from '../histories/listHistories.ts';
import type { TransferItem } from '../transferItem.ts';
import type { Side } from '../transferRun.ts';
import type { Checkpoint, TransferFiles } from './transferFiles.ts';

interface WaitingItems {
  items: TransferItem[];
  /** How far the job has come once these are dealt with. */
  place?: Partial<Checkpoint>;
}

/** What is still to be transferred, a few at a time, with what earlier runs have noted of it. */
export async function* waitingItems(
  source: Side,
  { options, totalObjects }: CrossProfileTransferJob,
  files: TransferFiles,
): AsyncGenerator<WaitingItems> {
  const { settled, steps } = files;
  const isWaiting = ({ key }: TransferItem) => !settled.has(key);
  if (totalObjects !== undefined) {
    for await (const { rows, place } of files.chosen()) {
      const items = rows.filter(isWaiting).map((item) => {
        const prior = [...(item.prior ?? []), ...(steps.get(item.key) ?? [])];
        return { ...item, prior };
      });
      yield { items, place: { chosenTo: place } };
    }
    return;
  }
  // Their originals may be gone by now, and then are not listed.
  const begun = [...steps]
    .map(([key, prior]) => ({ key, prior }))
    .filter((item) => isWaiting(item) && item.prior.some(({ s }) => s !== 'dropped'));
  yield { items: begun };

  const isNew = ({ key }: TransferItem) => !settled.has(key) && !steps.has(key);
  const { lastKey } = files.checkpoint;
  const pages = options.versionMode === 'all' ? listHistories(source, lastKey) : listObjects(source, lastKey);
  for await (const page of pages) {
    const last = page.at(-1);
    if (last) yield { items: page.filter(isNew), place: { lastKey: last.key } };
  }
}

async function* listObjects({ client, location }: Side, lastKey?: string): AsyncGenerator<TransferItem[]> {
  const folder = { Bucket: location.bucket, Prefix: location.prefix };
  for await (const page of listBehind(client, folder, lastKey, 'Resume the transfer for the rest.'))
    yield page.map(({ key }) => ({ key }));
}

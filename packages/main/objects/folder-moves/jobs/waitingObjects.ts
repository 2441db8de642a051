import type { S3Client } from '@aws-sdk/client-s3';
import type { MoveStep } from '../object/moveStep.ts';
import { type ListedFolder, listKeys } from './listKeys.ts';
import type { Checkpoint, MoveJournal } from './moveJournal.ts';

/** An object that is to be moved, with its last step in an earlier run. */
export interface WaitingObject {
  key: string;
  prior?: MoveStep | undefined;
}

/**
 * What is still to be moved, page by page. `place` is how far the move has come once a page is dealt with. `steps` are those
 * since the last checkpoint: what they have left unfinished comes first, and belongs to the page behind it.
 */
export async function* waitingObjects(
  client: S3Client,
  folder: ListedFolder,
  journal: MoveJournal,
  steps: ReadonlyMap<string, MoveStep>,
): AsyncGenerator<{ objects: WaitingObject[]; place?: Partial<Checkpoint> }> {
  const unfinished = steps.values().filter(({ s }) => s !== 'deleted' && s !== 'done');
  yield { objects: [...unfinished.map((prior) => ({ key: prior.k, prior }))] };

  const isNew = ({ key }: WaitingObject) => !steps.has(key);
  const { isListed, lastKey } = journal.checkpoint;
  if (!isListed) {
    for await (const keys of listKeys(client, folder, lastKey))
      yield { objects: keys.map((key) => ({ key })).filter(isNew), place: { lastKey: keys.at(-1) } };
    yield { objects: [], place: { isListed: true } };
  }
  for await (const { failures, settledTo } of journal.toRetry()) {
    const objects = failures.map(({ key, step }) => ({ key, prior: step }));
    yield { objects: objects.filter(isNew), place: { settledTo } };
  }
}

import type { S3Client } from '@aws-sdk/client-s3';
import { listBehind } from '../../../s3/listing/listBehind.ts';
import type { MoveStep } from '../object/moveStep.ts';
import type { Checkpoint, MoveJournal } from './moveJournal.ts';

interface MovedFolder {
  bucketName: string;
  sourcePrefix: string;
  pageSize: number;
}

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
  { bucketName, sourcePrefix, pageSize }: MovedFolder,
  journal: MoveJournal,
  steps: ReadonlyMap<string, MoveStep>,
): AsyncGenerator<{ objects: WaitingObject[]; place?: Partial<Checkpoint> }> {
  const unfinished = steps.values().filter(({ s }) => s !== 'deleted' && s !== 'done');
  yield { objects: [...unfinished.map((prior) => ({ key: prior.k, prior }))] };

  const isNew = ({ key }: WaitingObject) => !steps.has(key);
  const { isListed, lastKey } = journal.checkpoint;
  if (!isListed) {
    const folder = { Bucket: bucketName, Prefix: sourcePrefix, MaxKeys: pageSize };
    const remedy = 'Resume the move for the rest.';
    for await (const page of listBehind(client, folder, lastKey, remedy)) {
      const objects = page.map(({ key }) => ({ key }));
      const last = objects.at(-1);
      if (last) yield { objects: objects.filter(isNew), place: { lastKey: last.key } };
    }
    yield { objects: [], place: { isListed: true } };
  }
  for await (const { rows, place } of journal.toRetry()) {
    const objects = rows.map(({ key, step }) => ({ key, prior: step }));
    yield { objects: objects.filter(isNew), place: { settledTo: place } };
  }
}

/*
 * Checks requests to set, merge, clear or sample tags and runs them against S3. The three that
 * change tags share `changeTags`, which holds one client for the whole run and hands each object
 * to a callback, so a failure there is noted for that object alone. Input is checked before the
 * run starts, and a fault in it refuses the request as a whole.
 */
import type { ObjectKeys } from '@corvane/bridge/bucket-settings/bulk.ts';
import { bulkTaggingRequests, MAX_TAGS_PER_OBJECT } from '@corvane/bridge/bucket-settings/tags.ts';
import type { RequestRegistry } from '@corvane/shell';
import { holdClient } from '../../../connections/index.ts';
import { codedError } from '../../../errors/codedError.ts';
import { answerCoded } from '../../../requests/answer.ts';
import { registerHandlers } from '../../../requests/bridge.ts';
import { answerRun, changeEach } from '../../../requests/changeEach.ts';
import { isFilled, requireInput, requireObjects } from '../../../requests/inputs.ts';
import { logged } from '../../../requests/loggedHandlers.ts';
import { tellProgress } from '../../../requests/tellProgress.ts';
import type { BucketSettingsServices } from '../../services.ts';
import { readTags, removeTags, type TaggedObject, writeTags } from '../objectTags.ts';
import { sampleTags } from './sampleTags.ts';
import { mergeTagSets, validateTagSet } from './tagSets.ts';

/** How many objects are worked on at once. */
const lanes = 8;

/** Answers the window's requests for the tags of many objects. */
export function registerBulkTags(requests: RequestRegistry, services: BucketSettingsServices): void {
  const changeTags = async (
    { bucketName, keys }: ObjectKeys,
    { otherwise, onProgress }: { otherwise: string; onProgress: (done: number) => void },
    change: (object: TaggedObject) => Promise<unknown>,
  ) => {
    const client = holdClient(services);
    client(); // What is wrong with the sign-in is said once, not for each object.
    const targets = keys.map((key) => ({ key }));
    return await changeEach(targets, { lanes, otherwise, onProgress }, ({ key }) =>
      change({ client, bucketName, key }),
    );
  };

  const handlers = logged<typeof bulkTaggingRequests>({
    set: answerRun(async ({ tags, runId, ...objects }, event) => {
      requireObjects(objects);
      // Checked once up front, so a bad set is refused before any object has been touched.
      requireTagSet(tags);
      const told = { otherwise: 'Failed to set tags', onProgress: tellProgress(event, runId) };
      return await changeTags(objects, told, (object) => writeTags(object, tags));
    }),

    merge: answerRun(async ({ addTags = [], removeKeys = [], runId, ...objects }, event) => {
      requireObjects(objects);
      requireTagSet(addTags);
      const told = { otherwise: 'Merge failed', onProgress: tellProgress(event, runId) };
      return await changeTags(objects, told, async (object) => {
        // When this read fails, the object fails with it and nothing is written.
        const before = await readTags(object);
        const merged = mergeTagSets(before, addTags, removeKeys);
        // Only the merged set can tell: nine tags and two new ones make 11, although both sets are
        // allowed by themselves.
        if (merged.length > MAX_TAGS_PER_OBJECT) {
          throw codedError(
            'TagLimitExceeded',
            `Merge would push tag count to ${merged.length} (AWS cap is ${MAX_TAGS_PER_OBJECT}). Existing tags weren't modified.`,
          );
        }
        // `before` goes along so that a lost write is repeated only while the object still has
        // those tags. An empty result is a removal.
        await (merged.length > 0 ? writeTags(object, merged, before) : removeTags(object, before));
      });
    }),

    clear: answerRun(async ({ runId, ...objects }, event) => {
      requireObjects(objects);
      const told = { otherwise: 'Failed to clear tags', onProgress: tellProgress(event, runId) };
      // `changeTags` calls this with the object alone, so `before` stays undefined and the tags go
      // whatever they are.
      return await changeTags(objects, told, removeTags);
    }),

    // Has no run to report on: it changes nothing and answers with one sample.
    sampleBucketTags: ({ bucketName, prefix, sampleSize }) =>
      answerCoded('Failed to list objects for sampling', () => {
        requireInput(isFilled(bucketName), 'bucketName is required', 'ValidationError');
        return sampleTags({ client: holdClient(services), bucketName, prefix, sampleSize, lanes });
      }),
  });
  registerHandlers(requests, bulkTaggingRequests)(handlers);
}

function requireTagSet(tags: unknown): void {
  const fault = validateTagSet(tags);
  if (fault) throw codedError('ValidationError', fault);
}

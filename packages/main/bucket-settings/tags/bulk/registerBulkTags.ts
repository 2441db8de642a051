import type { BulkReply } from '@corvane/bridge/bucket-settings/bulk.ts';
import {
  bulkTaggingRequests,
  MAX_TAGS_PER_OBJECT,
  type ObjectKeys,
} from '@corvane/bridge/bucket-settings/tags.ts';
import type { CodedFailure } from '@corvane/bridge/failure.ts';
import type { RequestRegistry } from '@corvane/shell';
import { answerCoded, failureOf, refuse } from '../../../answer.ts';
import { registerHandlers } from '../../../bridge.ts';
import { changeEach } from '../../../changeEach.ts';
import { codedError } from '../../../codedError.ts';
import { holdClient } from '../../../connections/index.ts';
import { isFilled } from '../../../inputs.ts';
import { logged } from '../../../loggedHandlers.ts';
import type { BucketSettingsServices } from '../../services.ts';
import { readTags, removeTags, type TaggedObject, writeTags } from '../objectTags.ts';
import { sampleTags } from './sampleTags.ts';
import { mergeTagSets, validateTagSet } from './tagSets.ts';

/** How many objects are worked on at once. */
const BULK_CONCURRENCY = 8;

/** Answers the window's requests for the tags of many objects. */
export function registerBulkTags(requests: RequestRegistry, services: BucketSettingsServices): void {
  const changeTags = async (
    { bucketName, keys }: ObjectKeys,
    otherwise: string,
    change: (object: TaggedObject) => Promise<unknown>,
  ): Promise<BulkReply> => {
    try {
      const client = holdClient(services);
      client(); // What is wrong with the sign-in is said once, not for each object.
      const targets = keys.map((key) => ({ key }));
      return await changeEach(targets, { lanes: BULK_CONCURRENCY, otherwise }, ({ key }) =>
        change({ client, bucketName, key }),
      );
    } catch (error) {
      return failureOf(error, otherwise);
    }
  };

  const handlers = logged<typeof bulkTaggingRequests>({
    set: (input) =>
      validateBulkParams(input) ??
      refuseTags(input.tags) ??
      changeTags(input, 'Failed to set tags', (object) => writeTags(object, input.tags)),

    merge(input) {
      const { addTags = [], removeKeys = [] } = input;
      return (
        validateBulkParams(input) ??
        refuseTags(addTags) ??
        changeTags(input, 'Merge failed', async (object) => {
          const merged = mergeTagSets(await readTags(object), addTags, removeKeys);
          if (merged.length > MAX_TAGS_PER_OBJECT) {
            throw codedError(
              'TagLimitExceeded',
              `Merge would push tag count to ${merged.length} (AWS cap is ${MAX_TAGS_PER_OBJECT}). Existing tags weren't modified.`,
            );
          }
          await (merged.length > 0 ? writeTags(object, merged) : removeTags(object));
        })
      );
    },

    clear: (input) => validateBulkParams(input) ?? changeTags(input, 'Failed to clear tags', removeTags),

    sampleBucketTags: ({ bucketName, prefix, sampleSize }) =>
      isFilled(bucketName)
        ? answerCoded('Failed to list objects for sampling', () =>
            sampleTags({
              client: holdClient(services),
              bucketName,
              prefix,
              sampleSize,
              lanes: BULK_CONCURRENCY,
            }),
          )
        : refuseInput('bucketName is required'),
  });
  registerHandlers(requests, bulkTaggingRequests)(handlers);
}

const refuseInput = (error: string): CodedFailure => refuse(error, 'ValidationError');

function validateBulkParams({ bucketName, keys }: ObjectKeys): CodedFailure | undefined {
  if (!isFilled(bucketName)) return refuseInput('bucketName is required');
  if (!Array.isArray(keys) || keys.length === 0) return refuseInput('keys must be a non-empty array');
  return undefined;
}

function refuseTags(tags: unknown): CodedFailure | undefined {
  const fault = validateTagSet(tags);
  return fault === undefined ? undefined : refuseInput(fault);
}

import {
  DeleteBucketTaggingCommand,
  GetBucketTaggingCommand,
  PutBucketTaggingCommand,
} from '@aws-sdk/client-s3';
import {
  MAX_TAGS_PER_BUCKET,
  MAX_TAGS_PER_OBJECT,
  type Tag,
  tagRequests,
} from '@corvane/bridge/bucket-settings/tags.ts';
import type { RequestRegistry } from '@corvane/shell';
import { answerCoded } from '../../answer.ts';
import { registerHandlers } from '../../bridge.ts';
import { holdClient } from '../../connections/index.ts';
import { requireInput } from '../../inputs.ts';
import { isRecord } from '../../isRecord.ts';
import { logged } from '../../loggedHandlers.ts';
import type { BucketSettingsServices } from '../services.ts';
import { registerBulkTags } from './bulk/registerBulkTags.ts';
import { tooManyTags } from './bulk/tagSets.ts';
import { readTags, removeTags, taggingOf, tagsIn, writeTags } from './objectTags.ts';

/** Answers the window's requests for tags: of a bucket, of one object and of many. */
export function registerTags(requests: RequestRegistry, services: BucketSettingsServices): void {
  registerBulkTags(requests, services);

  const handlers = logged<typeof tagRequests>({
    getObjectTagging: ({ bucketName, key }) =>
      answerCoded('Failed to get object tags', async () => ({
        tags: await readTags({ client: holdClient(services), bucketName, key }),
      })),

    putObjectTagging: ({ bucketName, key, tags }) =>
      answerCoded('Failed to set object tags', async () => {
        checkTags(tags, MAX_TAGS_PER_OBJECT, 'object');
        await writeTags({ client: holdClient(services), bucketName, key }, tags);
        return {};
      }),

    deleteObjectTagging: ({ bucketName, key }) =>
      answerCoded('Failed to delete object tags', async () => {
        await removeTags({ client: holdClient(services), bucketName, key });
        return {};
      }),

    getBucketTagging: ({ bucketName }) =>
      answerCoded('Failed to get bucket tags', async () => {
        const command = new GetBucketTaggingCommand({ Bucket: bucketName });
        return { tags: await tagsIn(() => holdClient(services)().send(command)) };
      }),

    putBucketTagging: ({ bucketName, tags }) =>
      answerCoded('Failed to set bucket tags', async () => {
        checkTags(tags, MAX_TAGS_PER_BUCKET, 'bucket');
        const command = new PutBucketTaggingCommand({ Bucket: bucketName, Tagging: taggingOf(tags) });
        await holdClient(services)().send(command);
        return {};
      }),

    deleteBucketTagging: ({ bucketName }) =>
      answerCoded('Failed to delete bucket tags', async () => {
        await holdClient(services)().send(new DeleteBucketTaggingCommand({ Bucket: bucketName }));
        return {};
      }),
  });
  registerHandlers(requests, tagRequests)(handlers);
}

/** Looks at tags from the window. Whether their names and values will do, S3 says. */
function checkTags(tags: Tag[], most: number, owner: 'object' | 'bucket'): void {
  const isTag = (tag: unknown) =>
    isRecord(tag) && typeof tag.key === 'string' && typeof tag.value === 'string';
  const areTags = Array.isArray(tags) && tags.every(isTag);
  requireInput(areTags, 'Each tag must have a name and a value, both texts.', 'ValidationError');
  requireInput(tags.length <= most, tooManyTags(tags.length, most, owner), 'TagLimitExceeded');
}

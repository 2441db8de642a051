/*
 * Pairs each setting that a bucket migration can take along with a function that copies it.
 * Versioning and default encryption bring their own; the other entries describe how to read,
 * compare and write a setting, and `copying` decides from that whether the destination may be
 * changed. `copyingWhole` is a layer above it for values that go back to S3 in a single put
 * command. Where the source reads as undefined, the copying ends without a write, so the readers
 * here turn empty answers into undefined.
 */
import {
  GetBucketOwnershipControlsCommand,
  GetBucketWebsiteCommand,
  type ObjectLockConfiguration,
  type OwnershipControls,
  PutBucketCorsCommand,
  PutBucketOwnershipControlsCommand,
  PutBucketWebsiteCommand,
  PutPublicAccessBlockCommand,
  type WebsiteConfiguration,
} from '@aws-sdk/client-s3';
import type { RetentionMode } from '@corvane/bridge/bucket-settings/governance.ts';
import { noWebsite } from '@corvane/bridge/bucket-settings/website.ts';
import type { MigratedSetting as Option } from '@corvane/bridge/cross-profile/transferJob.ts';
import type { PublicAccessBlock } from '@corvane/bridge/permissions/publicAccessBlock.ts';
import {
  areSameSettings,
  changeDefaultRetention,
  haveSameRules,
  readBucketTags,
  readLifecycle,
  readObjectLock,
  replaceRules,
  writeBucketTags,
} from '../../bucket-settings/index.ts';
import { codedError } from '../../errors/codedError.ts';
import {
  areSameCorsRules,
  blocksSame,
  readCorsRules,
  readPublicAccessBlock,
} from '../../permissions/index.ts';
import { readSetting } from '../../s3/settings/readSetting.ts';
import { type Replacement, replaceSetting } from '../../s3/settings/replaceSetting.ts';
import { copyDefaultEncryption } from './defaultEncryption.ts';
import { type Bucket, type CopySetting, copying, type MigratedSetting } from './migratedSetting.ts';
import { copyVersioning } from './versioning.ts';

/** The settings of a bucket that a migration takes along, in this order, with their names for the user. */
export const migratedSettings: readonly [Option, string, CopySetting][] = [
  ['versioning', 'Versioning', copyVersioning],
  ['encryption', 'Default encryption', copyDefaultEncryption],
  [
    'lifecycle',
    'Lifecycle rules',
    copying({
      read: readLifecycle,
      // The check comes before the first write, so one unknown part keeps the whole set of rules
      // from the destination, not just the rule that has it.
      async write(bucket, { rules, smallestObjects, unknownPart }) {
        if (unknownPart)
          throw codedError(
            'UnknownRule',
            `A rule has a part that Corvane does not know, "${unknownPart}". Without it, it might delete more than it should.`,
          );
        // `copying` gets here only when the destination has read as undefined, since this entry
        // has no `isUsual`. So there are no rules of its own to pass on.
        await replaceRules(bucket, [], rules, { smallestObjects });
      },
      // A destination without a lifecycle is compared as one with an empty list of rules.
      isSame: (found, wanted) => haveSameRules(found?.rules ?? [], wanted.rules),
      isOnlyForEmpty: true,
    }),
  ],
  [
    'cors',
    'CORS',
    copyingWhole({
      read: ({ client, bucketName }) => readCorsRules(client(), bucketName),
      put: (Bucket, CORSRules) => new PutBucketCorsCommand({ Bucket, CORSConfiguration: { CORSRules } }),
      // A bucket without CORS counts as having an empty list. As this entry is not only for empty
      // buckets, one in use gets the rules too if it has none.
      isSame: (found = [], wanted) => areSameCorsRules(found, wanted),
    }),
  ],
  [
    'tags',
    'Bucket tags',
    copying({
      // Serves both sides: at the destination the filter keeps tags of AWS from counting as tags
      // of its own, which would block the copy.
      async read(bucket) {
        // Tags of AWS itself nobody else can write.
        const tags = (await readBucketTags(bucket)).filter(({ key }) => !key.startsWith('aws:'));
        // An empty list would be a value: the source would then have something to copy, and the
        // destination something to keep.
        return tags.length ? tags : undefined;
      },
      write: (bucket, tags) => writeBucketTags(bucket, tags, []),
    }),
  ],
  ['website', 'Website configuration', copyingWhole({ read: readWebsite, put: putWebsite })],
  [
    'ownershipControls',
    'Object Ownership',
    copyingWhole({
      read: readOwnership,
      put: (Bucket, OwnershipControls) =>
        new PutBucketOwnershipControlsCommand({ Bucket, OwnershipControls }),
      // An empty bucket with this value may be written over. If the source has "ObjectWriter" and
      // the empty destination "BucketOwnerEnforced", the former is written; a destination in use
      // keeps its value, and the answer is false.
      isUsual: ({ Rules }) => Rules?.[0]?.ObjectOwnership === 'BucketOwnerEnforced',
      isOnlyForEmpty: true,
    }),
  ],
  [
    'publicAccessBlock',
    'Public access block',
    copyingWhole<PublicAccessBlock>({
      // There is no `isUsual` here, so a different block that is found stays even in an empty
      // bucket. Only a bucket that reads as having none gets that of the source.
      read: ({ client, bucketName }) => readPublicAccessBlock(client(), bucketName),
      put: (Bucket, PublicAccessBlockConfiguration) =>
        new PutPublicAccessBlockCommand({ Bucket, PublicAccessBlockConfiguration }),
      isSame: blocksSame,
    }),
  ],
  [
    'objectLock',
    'Object Lock',
    copying<ObjectLockConfiguration>({
      read: ({ client, bucketName }) => readObjectLock(client(), bucketName),
      // Passes on just the default retention. Whether a new bucket locks objects at all is asked
      // for when it is created.
      async write({ client, bucketName }, { Rule }) {
        const { Mode, Days: days, Years: years } = Rule?.DefaultRetention ?? {};
        // Without a mode there is no default retention, and undefined is passed on. A mode
        // "GOVERNANCE" with 30 days becomes `mode` "GOVERNANCE", `days` 30 and `years` undefined.
        const retention = Mode && { mode: Mode as RetentionMode, days, years };
        await changeDefaultRetention(client, bucketName, retention);
      },
      isSame: areSameSettings,
      // A bucket made with Object Lock has no rule at first, so an empty one in that state can
      // still get the retention of the source.
      isUsual: ({ Rule }) => !Rule,
      isOnlyForEmpty: true,
    }),
  ],
];

/** For settings that S3 takes as it tells them. */
function copyingWhole<Value>({
  put,
  ...setting
}: Omit<MigratedSetting<Value>, 'write'> & {
  put: (Bucket: string, wanted: Value) => Replacement;
}): CopySetting {
  // One comparison serves twice, before the write in `copying` and after it in `isMade`. Placed
  // behind the spread below, it also replaces the stricter default of `copying`.
  const { read, isSame = areSameSettings } = setting;
  return copying<Value>({
    ...setting,
    isSame,
    write: (bucket, wanted) =>
      replaceSetting(bucket.client, put(bucket.bucketName, wanted), {
        // Reads the bucket afresh, so that what it now holds decides, not the reply to the put.
        isMade: async () => isSame(await read(bucket), wanted),
        otherwise: 'The server has not taken it over.',
      }),
  });
}

async function readWebsite({ client, bucketName }: Bucket): Promise<WebsiteConfiguration | undefined> {
  return await readSetting({
    name: 'the website configuration',
    missing: noWebsite,
    async get() {
      const reply = await client().send(new GetBucketWebsiteCommand({ Bucket: bucketName }));
      // The SDK adds `$metadata` to each reply. Left in, it would make equal websites differ and
      // would get into the put command.
      const { $metadata, ...website } = reply;
      // A website has either an index document or a redirect of all requests. A reply with neither
      // counts as none.
      return website.IndexDocument || website.RedirectAllRequestsTo ? website : undefined;
    },
  });
}

function putWebsite(Bucket: string, WebsiteConfiguration: WebsiteConfiguration): Replacement {
  return new PutBucketWebsiteCommand({ Bucket, WebsiteConfiguration });
}

async function readOwnership({ client, bucketName }: Bucket): Promise<OwnershipControls | undefined> {
  return await readSetting({
    name: 'the Object Ownership',
    missing: 'OwnershipControlsNotFoundError',
    async get() {
      const reply = await client().send(new GetBucketOwnershipControlsCommand({ Bucket: bucketName }));
      // A reply without a list of rules gives undefined, just like a bucket without the setting.
      return reply.OwnershipControls?.Rules && reply.OwnershipControls;
    },
  });
}

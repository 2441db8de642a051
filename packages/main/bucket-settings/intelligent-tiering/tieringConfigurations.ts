/*
 * Lists, writes and deletes the Intelligent-Tiering configurations of a bucket. Writing and
 * deleting hand `sendOrFind` both the command and a check that reads the configuration back, for
 * when an answer is lost. Both checks use `findTieringConfiguration`: a write has happened if what
 * is found equals what was sent, and a deletion if nothing is found.
 */
import {
  DeleteBucketIntelligentTieringConfigurationCommand,
  GetBucketIntelligentTieringConfigurationCommand,
  ListBucketIntelligentTieringConfigurationsCommand,
  PutBucketIntelligentTieringConfigurationCommand,
  type S3Client,
  type IntelligentTieringConfiguration as S3Configuration,
} from '@aws-sdk/client-s3';
import { collectPages } from '../../async/collectPages.ts';
import { readSetting } from '../../s3/settings/readSetting.ts';
import { sendOrFind } from '../../s3/settings/sendOrFind.ts';
import { areSameSettings } from '../normalizeValue.ts';

/** All of a bucket, in the order of S3; `client` is asked anew for each page. */
export async function listTieringConfigurations(
  client: () => S3Client,
  Bucket: string,
): Promise<S3Configuration[]> {
  const { items } = await collectPages<S3Configuration>({
    repeated: 'S3 returned a repeated Intelligent-Tiering continuation token',
    // The token is undefined for the first page; after that it is the `NextToken` of the page
    // before.
    list: async (ContinuationToken) => {
      const list = new ListBucketIntelligentTieringConfigurationsCommand({ Bucket, ContinuationToken });
      const page = await client().send(list);
      return { items: page.IntelligentTieringConfigurationList, NextToken: page.NextContinuationToken };
    },
  });
  return items;
}

/** Writes a configuration, in the place of one with the same id. */
export async function putTieringConfiguration(
  client: () => S3Client,
  Bucket: string,
  configuration: S3Configuration,
): Promise<void> {
  const { Id } = configuration;
  // The id is sent twice, beside the configuration and within it. Taking both from the same object
  // keeps them equal.
  const put = { Bucket, Id, IntelligentTieringConfiguration: configuration };
  await sendOrFind<unknown>(
    () => client().send(new PutBucketIntelligentTieringConfigurationCommand(put)),
    async () => areSameSettings(await findTieringConfiguration(client(), Bucket, Id), configuration),
  );
}

/** Fails where there is none, unless it went with a try whose answer was lost. */
export async function deleteTieringConfiguration(
  client: () => S3Client,
  Bucket: string,
  Id: string,
): Promise<void> {
  await sendOrFind<unknown>(
    () => client().send(new DeleteBucketIntelligentTieringConfigurationCommand({ Bucket, Id })),
    async () => !(await findTieringConfiguration(client(), Bucket, Id)),
  );
}

/**
 * Gives `undefined` where S3 answers `NoSuchConfiguration`. Other failures must not look like
 * that, or a deletion could be taken for done when the read merely failed.
 */
async function findTieringConfiguration(
  client: S3Client,
  Bucket: string,
  Id: string | undefined,
): Promise<S3Configuration | undefined> {
  return await readSetting({
    name: 'the Intelligent-Tiering configuration',
    missing: 'NoSuchConfiguration',
    get: async () => {
      const get = new GetBucketIntelligentTieringConfigurationCommand({ Bucket, Id });
      return (await client.send(get)).IntelligentTieringConfiguration;
    },
  });
}

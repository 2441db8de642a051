/*
 * Reads and changes a bucket's metrics configurations, and lists its analytics configurations,
 * translating between the S3 shapes and those of the window. The listings gather all pages before
 * they translate. Writing and deleting each hand over a second function that reads the
 * configuration back, which tells whether the wanted state is already there. Filter choices from
 * the window are checked apart from this, and must be turned into an S3 filter before a write.
 */
import {
  DeleteBucketMetricsConfigurationCommand,
  GetBucketMetricsConfigurationCommand,
  ListBucketAnalyticsConfigurationsCommand,
  ListBucketMetricsConfigurationsCommand,
  type MetricsFilter,
  PutBucketMetricsConfigurationCommand,
  type S3Client,
  type MetricsConfiguration as S3Configuration,
} from '@aws-sdk/client-s3';
import type {
  AnalyticsConfiguration,
  MetricsConfiguration,
  MetricsFilterChoice,
} from '@corvane/bridge/cost/bucketMetrics.ts';
import { collectPages } from '../../async/collectPages.ts';
import { areSameSettings } from '../../bucket-settings/index.ts';
import { hasOnly, isText, requireInput } from '../../requests/inputs.ts';
import { readSetting } from '../../s3/settings/readSetting.ts';
import { sendOrFind } from '../../s3/settings/sendOrFind.ts';

const repeated = 'The listing does not end: S3 sends the same page again and again.';

export async function listMetricsConfigurations(
  client: () => S3Client,
  Bucket: string,
): Promise<MetricsConfiguration[]> {
  const { items } = await collectPages<S3Configuration>({
    repeated,
    // The client is asked for anew on each page, not kept from the first. The token of one page
    // leads to the next; S3 calls it NextContinuationToken, and it is renamed here for the
    // collector.
    list: async (ContinuationToken) => {
      const list = new ListBucketMetricsConfigurationsCommand({ Bucket, ContinuationToken });
      const page = await client().send(list);
      return { items: page.MetricsConfigurationList, NextToken: page.NextContinuationToken };
    },
  });
  // A configuration without a filter keeps it undefined, which means that it counts all requests.
  return items.map(({ Id = '', Filter }) => ({ id: Id, filter: Filter && describeFilter(Filter) }));
}

/**
 * Only the parts that S3 sent become keys. An empty prefix is kept, as it is tested against
 * undefined, while a tag without a key or value gets empty text.
 */
function describeFilter({ Prefix, Tag, AccessPointArn, And }: MetricsFilter): MetricsConfiguration['filter'] {
  return {
    ...(Prefix !== undefined && { prefix: Prefix }),
    ...(Tag && { tag: { key: Tag.Key ?? '', value: Tag.Value ?? '' } }),
    ...(AccessPointArn && { accessPointArn: AccessPointArn }),
    ...(And && { and: { ...And } }),
  };
}

/** Writes a configuration, in the place of one with the same id. */
export async function putMetricsConfiguration(
  client: () => S3Client,
  Bucket: string,
  wanted: S3Configuration,
): Promise<void> {
  const put = { Bucket, Id: wanted.Id, MetricsConfiguration: wanted };
  // The second function compares settings, not mere presence: an older configuration with the same
  // id would otherwise pass for the one just written.
  await sendOrFind<unknown>(
    () => client().send(new PutBucketMetricsConfigurationCommand(put)),
    async () => areSameSettings(await findConfiguration(client(), Bucket, wanted.Id), wanted),
  );
}

/** Fails where there is none, unless it went with a try whose answer was lost. */
export async function deleteMetricsConfiguration(
  client: () => S3Client,
  Bucket: string,
  Id: string,
): Promise<void> {
  // Here absence is the wanted state, so finding nothing means that the deletion has taken effect.
  await sendOrFind<unknown>(
    () => client().send(new DeleteBucketMetricsConfigurationCommand({ Bucket, Id })),
    async () => !(await findConfiguration(client(), Bucket, Id)),
  );
}

/**
 * Shared by the checks after writing and deleting. NoSuchConfiguration is named as the code for a
 * configuration that is not there, so that this can be told from other errors.
 */
function findConfiguration(client: S3Client, Bucket: string, Id: string | undefined) {
  return readSetting({
    name: 'the metrics configuration',
    missing: 'NoSuchConfiguration',
    get: async () => {
      const get = new GetBucketMetricsConfigurationCommand({ Bucket, Id });
      return (await client.send(get)).MetricsConfiguration;
    },
  });
}

/** Without a choice, all requests are counted; one that cannot be read must not be taken for that. */
export function readFilterChoice(choice: MetricsFilterChoice | undefined): MetricsFilter | undefined {
  if (choice === undefined) return undefined;
  // Lets every tag through at this point, because its key and value are examined below with a
  // message of their own.
  const isAny = () => true;
  const isKnown = hasOnly(choice, { prefix: isText, tag: isAny, accessPointArn: isText });
  // A choice with an unknown key or a wrong type is treated as empty, so it fails the count below
  // and does not turn into a filter for all requests.
  const { prefix, tag, accessPointArn } = isKnown ? (choice as MetricsFilterChoice) : {};
  // Counts what is not undefined, so an empty prefix is a choice: { prefix: '' } gives one and
  // passes, { prefix: 'a/', tag } gives two and {} gives none, and both are refused.
  const chosen = [prefix, tag, accessPointArn].filter((each) => each !== undefined);
  requireInput(chosen.length === 1, 'Choose exactly one metrics filter', 'ValidationError');
  if (accessPointArn !== undefined) return { AccessPointArn: accessPointArn };
  if (prefix !== undefined) return { Prefix: prefix };
  // A tag of null has passed until now; the empty object makes it fail the next check with its
  // message, where destructuring null would throw a TypeError.
  const { key, value } = tag ?? {};
  requireInput(
    isText(key) && isText(value) && key.length >= 1 && key.length <= 128 && value.length <= 256,
    'Tag key must contain 1–128 characters and value at most 256 characters',
    'ValidationError',
  );
  return { Tag: { Key: key, Value: value } };
}

export async function listAnalyticsConfigurations(
  client: () => S3Client,
  Bucket: string,
): Promise<AnalyticsConfiguration[]> {
  const { items } = await collectPages({
    repeated,
    list: async (ContinuationToken) => {
      const list = new ListBucketAnalyticsConfigurationsCommand({ Bucket, ContinuationToken });
      const page = await client().send(list);
      return { items: page.AnalyticsConfigurationList, NextToken: page.NextContinuationToken };
    },
  });
  // Every level may be missing, and a missing level stays undefined in the answer. The empty
  // object only allows the destructuring when there is no data export.
  return items.map(({ Id = '', Filter, StorageClassAnalysis }) => {
    const { OutputSchemaVersion, Destination } = StorageClassAnalysis?.DataExport ?? {};
    const to = Destination?.S3BucketDestination;
    return {
      id: Id,
      filter: Filter && describeFilter(Filter as MetricsFilter),
      storageClassAnalysis: StorageClassAnalysis && {
        dataExport: StorageClassAnalysis.DataExport && {
          outputSchemaVersion: OutputSchemaVersion,
          destination: to && { bucket: to.Bucket, prefix: to.Prefix, format: to.Format },
        },
      },
    };
  });
}

import type { S3Tables } from '@aws-sdk/client-s3tables';
import type { PageRequest } from '@corvane/bridge/workbench/pages.ts';

/** One page of the Region's table buckets. */
export async function listTableBuckets(
  client: S3Tables,
  { prefix, nextToken }: Omit<PageRequest, 'region'> & { prefix?: string | undefined },
) {
  const page = await client.listTableBuckets({ prefix, continuationToken: nextToken, maxBuckets: 100 });
  return {
    buckets: (page.tableBuckets ?? []).map(({ arn, name, type, ownerAccountId, createdAt }) => ({
      arn: arn!,
      name: name!,
      type,
      ownerAccountId,
      createdAt: createdAt?.toISOString(),
    })),
    nextToken: page.continuationToken,
  };
}

/** One page of a table bucket's namespaces, which group its tables. */
export async function listNamespaces(client: S3Tables, tableBucketARN: string, nextToken?: string) {
  const page = await client.listNamespaces({ tableBucketARN, continuationToken: nextToken });
  return {
    namespaces: (page.namespaces ?? []).map(({ namespace }) => ({ name: nameOf(namespace) })),
    nextToken: page.continuationToken,
  };
}

/** One page of a table bucket's tables, of all namespaces unless one is named. */
export async function listTables(
  client: S3Tables,
  {
    tableBucketArn,
    namespace,
    nextToken,
  }: { tableBucketArn: string; namespace?: string | undefined } & Omit<PageRequest, 'region'>,
) {
  const page = await client.listTables({
    tableBucketARN: tableBucketArn,
    namespace,
    continuationToken: nextToken,
  });
  return {
    tables: (page.tables ?? []).map((table) => ({
      namespace: nameOf(table.namespace),
      name: table.name!,
      type: table.type,
      createdAt: table.createdAt?.toISOString(),
      modifiedAt: table.modifiedAt?.toISOString(),
    })),
    nextToken: page.continuationToken,
  };
}

/** S3 Tables names a namespace by its parts, of which there is one. */
const nameOf = (namespace: string[] | undefined) => (namespace ?? []).join('.');

import type { S3Client } from '@aws-sdk/client-s3';
import type { AccountClients } from '../connections/index.ts';
import { partitionOf } from '../s3/partitionOf.ts';

/** The partition of AWS, or the server, that a client speaks to: two buckets of one name are the same only there. */
export async function storageOf({ config }: S3Client): Promise<string> {
  if (!config.isCustomEndpoint) return partitionOf(await config.region());
  const { protocol, hostname, port } = await config.endpoint!();
  return `${protocol}//${hostname}:${port}`;
}

/** Whether two saved accounts reach the same buckets by the same names. */
export async function isSameStorage(
  accounts: AccountClients,
  accountId: string,
  otherId: string,
): Promise<boolean> {
  if (accountId === otherId) return true;
  const [one, other] = await Promise.all(
    [accountId, otherId].map(async (id) => {
      const client = await accounts.createS3ClientForAccount(id);
      return await storageOf(client).finally(() => client.destroy());
    }),
  );
  return one === other;
}

import {
  DeleteBucketInventoryConfigurationCommand,
  GetBucketInventoryConfigurationCommand,
  type InventoryConfiguration,
  PutBucketInventoryConfigurationCommand,
  type S3Client,
} from '@aws-sdk/client-s3';
import { hasCode } from '../../awsErrors.ts';
import { codedError } from '../../codedError.ts';
import { sendOrFind } from '../../sendOrFind.ts';
import { areSameSettings } from '../normalizeValue.ts';

/** An inventory of a bucket, which need not be there. */
export interface InventoryAddress {
  client: () => S3Client;
  bucketName: string;
  id: string;
}

/** Gives an inventory the settings that `change` makes of those it has; of none where it is new. */
export async function writeInventory(
  inventory: InventoryAddress,
  change: (before: InventoryConfiguration | undefined) => Omit<InventoryConfiguration, 'Id'>,
): Promise<void> {
  const wanted = { ...change(await findInventory(inventory)), Id: inventory.id };
  const put = new PutBucketInventoryConfigurationCommand({
    ...addressOf(inventory),
    InventoryConfiguration: wanted,
  });
  await sendOrFind(
    () => inventory.client().send(put),
    async () => areSameSettings(await findInventory(inventory), wanted),
  );
}

export async function deleteInventory(inventory: InventoryAddress): Promise<void> {
  // A server that does not know inventories might delete the bucket.
  if (inventory.client().config.isCustomEndpoint) await readInventory(inventory);
  await sendOrFind(
    () => inventory.client().send(new DeleteBucketInventoryConfigurationCommand(addressOf(inventory))),
    async () => !(await findInventory(inventory)),
  );
}

async function findInventory(inventory: InventoryAddress): Promise<InventoryConfiguration | undefined> {
  try {
    return await readInventory(inventory);
  } catch (error) {
    if (hasCode(error, 'NoSuchConfiguration')) return undefined;
    throw error;
  }
}

async function readInventory(inventory: InventoryAddress): Promise<InventoryConfiguration> {
  const get = new GetBucketInventoryConfigurationCommand(addressOf(inventory));
  const { InventoryConfiguration: found } = await inventory.client().send(get);
  // It may take the question for another, and answer with a list of objects.
  if (found?.Id !== inventory.id)
    throw codedError('InvalidResponse', 'The server did not answer with this inventory.');
  return found;
}

const addressOf = ({ bucketName, id }: InventoryAddress) => ({ Bucket: bucketName, Id: id });

/*
 * Writes and deletes a single inventory configuration of a bucket. Both ways use `findInventory`:
 * a write reads the present settings to build the new ones, and both hand it to `sendOrFind` as
 * the check whether a change with a lost answer has happened.
 */
import {
  DeleteBucketInventoryConfigurationCommand,
  GetBucketInventoryConfigurationCommand,
  type InventoryConfiguration,
  PutBucketInventoryConfigurationCommand,
  type S3Client,
} from '@aws-sdk/client-s3';
import { readSetting } from '../../s3/settings/readSetting.ts';
import { sendOrFind } from '../../s3/settings/sendOrFind.ts';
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
  // The id comes last, so the result of `change` cannot replace it. `change` runs once, and the
  // check below compares with the same settings that were sent.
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

/**
 * On a custom endpoint the read matters only for its failure: if it throws, nothing is deleted.
 */
export async function deleteInventory(inventory: InventoryAddress): Promise<void> {
  // A server that does not know inventories might delete the bucket.
  if (inventory.client().config.isCustomEndpoint) await findInventory(inventory);
  await sendOrFind(
    () => inventory.client().send(new DeleteBucketInventoryConfigurationCommand(addressOf(inventory))),
    async () => !(await findInventory(inventory)),
  );
}

async function findInventory(inventory: InventoryAddress): Promise<InventoryConfiguration | undefined> {
  return await readSetting({
    name: 'this inventory',
    missing: 'NoSuchConfiguration',
    get: async () => {
      const get = new GetBucketInventoryConfigurationCommand(addressOf(inventory));
      const { InventoryConfiguration: found } = await inventory.client().send(get);
      // An answer with another id counts as no inventory, so that its settings are neither changed
      // nor compared.
      return found?.Id === inventory.id ? found : undefined;
    },
  });
}

const addressOf = ({ bucketName, id }: InventoryAddress) => ({ Bucket: bucketName, Id: id });

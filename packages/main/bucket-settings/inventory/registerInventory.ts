/*
 * Connects the window's inventory requests to S3. Each handler checks its input and does its work
 * inside answerCoded, so that what fails there becomes a coded answer. Listing sends its command
 * directly, while writing and deleting go through an address that inventoryOf has checked.
 */
import { ListBucketInventoryConfigurationsCommand } from '@aws-sdk/client-s3';
import { inventoryRequests } from '@corvane/bridge/bucket-settings/inventory.ts';
import type { RequestRegistry } from '@corvane/shell';
import { holdClient } from '../../connections/index.ts';
import { answerCoded } from '../../requests/answer.ts';
import { registerHandlers } from '../../requests/bridge.ts';
import { isFilled, requireBucketName, requireInput } from '../../requests/inputs.ts';
import { logged } from '../../requests/loggedHandlers.ts';
import { partitionOfBucket } from '../../s3/bucketArn.ts';
import { refuseListOrPage } from '../../s3/settings/refuseReply.ts';
import type { BucketSettingsServices } from '../services.ts';
import { deleteInventory, type InventoryAddress, writeInventory } from './inventories.ts';
import { fromS3, toS3 } from './inventoryForms.ts';

/** Answers the window's requests for the lists of a bucket's objects that S3 writes from time to time. */
export function registerInventory(requests: RequestRegistry, services: BucketSettingsServices): void {
  // Must be called inside answerCoded, because it throws when the name or id does not pass. The
  // address carries what holdClient returns without calling it; listing calls it at once.
  const inventoryOf = ({ bucketName, id }: { bucketName: string; id: string }): InventoryAddress => {
    requireBucketName(bucketName);
    requireInput(isFilled(id), 'id is required');
    return { client: holdClient(services), bucketName, id };
  };

  const handlers = logged<typeof inventoryRequests>({
    listBucketInventoryConfigurations: ({ bucketName, continuationToken }) =>
      answerCoded('Failed to list inventory configs', async () => {
        requireBucketName(bucketName);
        // An empty token counts as none, which asks for the first page.
        const list = new ListBucketInventoryConfigurationsCommand({
          Bucket: bucketName,
          ContinuationToken: continuationToken || undefined,
        });
        // Has to be in place before the command is sent, since it judges the reply. A server that
        // ignores the inventory query would otherwise seem to have a bucket without inventories.
        list.middlewareStack.use(refuseListOrPage());
        const page = await holdClient(services)().send(list);
        return {
          configurations: (page.InventoryConfigurationList ?? []).map(fromS3),
          isTruncated: page.IsTruncated,
          nextContinuationToken: page.NextContinuationToken,
        };
      }),

    putBucketInventoryConfiguration: ({ configuration, ...address }) =>
      answerCoded('Failed to set inventory config', async () => {
        const inventory = inventoryOf(address);
        // The window may send less than its type promises, hence the optional steps down to the
        // bucket. This check has to precede toS3, which reads the destination without asking.
        requireInput(isFilled(configuration?.destination?.bucket), 'A destination bucket is required');
        // The new configuration is built only when writeInventory hands over the earlier one, so
        // that toS3 can keep its encryption.
        await writeInventory(inventory, (before) =>
          toS3(configuration, before, partitionOfBucket(services.clients, inventory.bucketName)),
        );
        return {};
      }),

    deleteBucketInventoryConfiguration: (address) =>
      answerCoded('Failed to delete inventory config', async () => {
        // Deleting an inventory that does not exist is answered with NoSuchConfiguration and not
        // as a success.
        await deleteInventory(inventoryOf(address));
        return {};
      }),
  });
  registerHandlers(requests, inventoryRequests)(handlers);
}

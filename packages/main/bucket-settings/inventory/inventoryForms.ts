/*
 * Translates an inventory between the form that S3 uses and the one that the window uses. The way
 * to the window drops fields that it does not know, such as the encryption of the lists. The way
 * back therefore starts from the earlier S3 configuration and lays the choices over it.
 */
import type { InventoryOptionalField, InventoryConfiguration as S3Inventory } from '@aws-sdk/client-s3';
import type { InventoryChoice, InventoryConfiguration } from '@corvane/bridge/bucket-settings/inventory.ts';
import { toBucketArn } from '../../s3/bucketArn.ts';

/** An inventory of a bucket, as the window knows it. */
export function fromS3(found: S3Inventory): InventoryConfiguration {
  // Without a bucket there is no destination at all, even if S3 names a format or prefix.
  const { Bucket, Format, Prefix, AccountId } = found.Destination?.S3BucketDestination ?? {};
  return {
    id: found.Id ?? '',
    isEnabled: found.IsEnabled,
    destination: Bucket
      ? { bucket: Bucket, format: Format, prefix: Prefix, accountId: AccountId }
      : undefined,
    schedule: found.Schedule && { frequency: found.Schedule.Frequency },
    filter: found.Filter && { prefix: found.Filter.Prefix },
    includedObjectVersions: found.IncludedObjectVersions,
    optionalFields: found.OptionalFields,
  };
}

/** What is chosen, as S3 takes it. Of what the inventory was `before`, all stays that the window does not know. */
export function toS3(
  { destination, schedule, filter, ...chosen }: InventoryChoice,
  before: S3Inventory | undefined,
  partition: string,
): Omit<S3Inventory, 'Id'> {
  // The earlier values are spread first, so that the choices win. A choice left out does not keep
  // its earlier value: it becomes the default, or undefined, which clears an old prefix or filter.
  // Empty text counts as left out, while isEnabled false stays false.
  return {
    ...before,
    IsEnabled: chosen.isEnabled ?? true,
    Destination: {
      S3BucketDestination: {
        ...before?.Destination?.S3BucketDestination,
        Bucket: toBucketArn(destination.bucket, partition),
        Format: destination.format || 'CSV',
        Prefix: destination.prefix || undefined,
        AccountId: destination.accountId || undefined,
      },
    },
    Schedule: { Frequency: schedule?.frequency || 'Weekly' },
    Filter: filter?.prefix ? { Prefix: filter.prefix } : undefined,
    IncludedObjectVersions: chosen.includedObjectVersions || 'Current',
    OptionalFields: chosen.optionalFields as InventoryOptionalField[] | undefined,
  };
}

import { request } from '../declare.ts';
import type { Answer } from '../failure.ts';

interface InventoryDestination {
  /** The bucket's name or its ARN. */
  bucket: string;
  format?: 'CSV' | 'ORC' | 'Parquet' | undefined;
  prefix?: string | undefined;
  accountId?: string | undefined;
}

/** A list of a bucket's objects that S3 writes from time to time. What is left out: on, weekly, as CSV, current versions. */
export interface InventoryChoice {
  isEnabled?: boolean | undefined;
  destination: InventoryDestination;
  schedule?: { frequency?: 'Daily' | 'Weekly' | undefined } | undefined;
  filter?: { prefix?: string | undefined } | undefined;
  includedObjectVersions?: 'All' | 'Current' | undefined;
  optionalFields?: readonly string[] | undefined;
}

export type InventoryConfiguration = Omit<InventoryChoice, 'destination'> & {
  id: string;
  destination?: InventoryDestination | undefined;
};

export const inventoryRequests = {
  /** One page, which begins behind the token. */
  listBucketInventoryConfigurations: request<
    { bucketName: string; continuationToken?: string | undefined },
    Answer<{
      configurations: InventoryConfiguration[];
      isTruncated?: boolean | undefined;
      nextContinuationToken?: string | undefined;
    }>
  >('listBucketInventoryConfigurations', 'reads'),
  /** Replaces the configuration with this id, but for the encryption of its lists. */
  putBucketInventoryConfiguration: request<
    { bucketName: string; id: string; configuration: InventoryChoice },
    Answer
  >('putBucketInventoryConfiguration', 'changes'),
  deleteBucketInventoryConfiguration: request<{ bucketName: string; id: string }, Answer>(
    'deleteBucketInventoryConfiguration',
    'changes',
  ),
};

import type { CrossProfileLocation } from '@corvane/bridge/cross-profile/transferJob.ts';
import { type AccountClients, endpointSettingsKey } from '../connections/index.ts';
import { partitionOf } from '../partitionOf.ts';

/**
 * Names the storage that a place is in: a server of one's own by its origin, AWS by its partition. Only within one are two
 * buckets of one name the same bucket, and only there can a server copy from one to the other.
 */
export async function storageOf(
  accounts: Pick<AccountClients, 'resolveAccountSession'>,
  { accountId, region }: CrossProfileLocation,
): Promise<string> {
  const { account } = await accounts.resolveAccountSession(accountId);
  if (account.endpointUrl) return endpointSettingsKey(account.endpointUrl);
  return partitionOf(region || account.region || 'us-east-1');
}

import { type AccountClients, normalizeCompatibleEndpoint } from '../connections/index.ts';
import { partitionOf } from '../partitionOf.ts';

/** Whether two saved accounts reach the same buckets by the same names: both in one partition of AWS, or both at one server. */
export async function isSameStorage(
  accounts: Pick<AccountClients, 'resolveAccountSession'>,
  accountId: string,
  otherId: string,
): Promise<boolean> {
  if (accountId === otherId) return true;
  const [one, other] = await Promise.all(
    [accountId, otherId].map(async (id) => {
      const { endpointUrl, region = 'us-east-1' } = (await accounts.resolveAccountSession(id)).account;
      return endpointUrl ? normalizeCompatibleEndpoint(endpointUrl).endpoint : partitionOf(region);
    }),
  );
  return one === other;
}

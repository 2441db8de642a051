import { type AccountClients, normalizeCompatibleEndpoint } from '../connections/index.ts';

/** Whether two saved accounts reach the same buckets by the same names: both at AWS, or both at one server. */
export async function isSameStorage(
  accounts: Pick<AccountClients, 'resolveAccountSession'>,
  accountId: string,
  otherId: string,
): Promise<boolean> {
  if (accountId === otherId) return true;
  const [one, other] = await Promise.all(
    [accountId, otherId].map(async (id) => {
      const { endpointUrl } = (await accounts.resolveAccountSession(id)).account;
      return endpointUrl ? normalizeCompatibleEndpoint(endpointUrl).endpoint : 'aws';
    }),
  );
  return one === other;
}

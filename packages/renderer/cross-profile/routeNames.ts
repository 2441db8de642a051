import { savedAccountsStore } from '../connections/index.ts';

const names = {
  auto: 'Auto-select',
  direct: 'Direct inside AWS',
  relay: 'Secure local relay',
  managed: 'S3 Batch Operations',
};

/** What the ways are called that objects can take to a profile's storage. */
export function routeNames(accountId: string): typeof names {
  const account = savedAccountsStore.getState().accounts.find(({ id }) => id === accountId);
  return account?.endpointUrl ? { ...names, direct: 'Direct on the server' } : names;
}

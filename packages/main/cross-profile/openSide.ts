import type { CrossProfileLocation } from '@corvane/bridge/cross-profile/transferJob.ts';
import type { AccountClients, LastingWork } from '../connections/index.ts';
import type { Side } from './transferRun.ts';

/** Reaches one side of a transfer until that is disposed of. */
export async function openSide(
  accountClients: AccountClients,
  location: CrossProfileLocation,
  work: LastingWork,
  /** Of the bucket that objects are copied from. */
  expectedSourceOwner?: string,
): Promise<Side & Disposable> {
  const client = await accountClients.createLastingClient({ ...location, expectedSourceOwner }, work);
  const networkOptions = accountClients.networkOptionsFor(location.accountId);
  return { client, location, networkOptions, [Symbol.dispose]: () => client.destroy() };
}

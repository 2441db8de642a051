/*
 * Puts the share registry behind the window's requests to list and to forget. Both handlers find
 * out who is signed in first and pass those identifiers on, so the registry touches that account's
 * records alone.
 */
import { shareRequests } from '@corvane/bridge/delivery/shares.ts';
import type { RequestRegistry } from '@corvane/shell';
import type { SignIn } from '../connections/index.ts';
import { answer } from '../requests/answer.ts';
import { registerHandlers } from '../requests/bridge.ts';
import type { ShareRegistry } from './shareRegistry.ts';

interface SharesOptions {
  shares: ShareRegistry;
  identity: Pick<SignIn['identity'], 'accountIdentifiers'>;
}

/** Lets the window list and forget what is remembered of shared links. */
export function registerShares(requests: RequestRegistry, { shares, identity }: SharesOptions): void {
  // Called within each request, not once at registration, since the account can change while the
  // handlers stay. Without an identifier it throws, and `answer` turns that into a failed reply.
  const account = () => {
    const identifiers = identity.accountIdentifiers();
    if (identifiers.length === 0) throw new Error('Account identifier not available.');
    return identifiers;
  };
  registerHandlers(
    requests,
    shareRequests,
  )({
    sharesList: (of) =>
      answer('Unable to read the share history.', () => ({ shares: shares.list(account(), of) })),
    sharesForget: (input) =>
      answer('Unable to change the share history.', () => {
        // The account comes before the ID, so without one the reply names the account as the
        // trouble, whatever the input.
        const identifiers = account();
        const id: unknown = input?.id;
        if (typeof id !== 'string' || !id.trim()) throw new Error('Share id is required.');
        return { forgotten: shares.forget(identifiers, id) };
      }),
  });
}

import { shareRequests } from '@corvane/bridge/delivery/shares.ts';
import type { RequestRegistry } from '@corvane/shell';
import { answer } from '../answer.ts';
import { registerHandlers } from '../bridge.ts';
import type { ShareRegistry } from './shareRegistry.ts';

interface SharesOptions {
  shares: ShareRegistry;
  /** None when nobody is signed in. */
  getAccountIdentifier(): string | undefined;
}

/** Lets the window list and forget what is remembered of shared links. */
export function registerShares(
  requests: RequestRegistry,
  { shares, getAccountIdentifier }: SharesOptions,
): void {
  const account = () => {
    const identifier = getAccountIdentifier();
    if (!identifier) throw new Error('Account identifier not available.');
    return identifier;
  };
  registerHandlers(
    requests,
    shareRequests,
  )({
    sharesList: (of) =>
      answer('Unable to read the share history.', () => ({ shares: shares.list(account(), of) })),
    sharesForget: (input) =>
      answer('Unable to change the share history.', () => {
        const identifier = account();
        const id: unknown = input?.id;
        if (typeof id !== 'string' || !id.trim()) throw new Error('Share id is required.');
        return { forgotten: shares.forget(identifier, id) };
      }),
  });
}

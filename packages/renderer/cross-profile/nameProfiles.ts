import type { CrossProfileLocation } from '@corvane/bridge/cross-profile/transferJob.ts';
import { visibleName } from '@corvane/bridge/visibleText.ts';
import { nameAmong, savedAccountsStore } from '../connections/index.ts';

/** Whose buckets take part, for the review: both may have one name. */
export function nameProfiles(places: {
  source: CrossProfileLocation;
  destination: CrossProfileLocation;
}): string {
  const { accounts } = savedAccountsStore.getState();
  const [from, to] = [places.source, places.destination].map(({ accountId }) => {
    const account = accounts.find(({ id }) => id === accountId);
    return account ? visibleName(nameAmong(accounts, account)) : accountId;
  });
  return `Profiles: ${from} → ${to}`;
}

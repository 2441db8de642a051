/*
 * Puts both profiles of a route into one line of plain text, from the accounts saved at the moment
 * of the call.
 */
import type { CrossProfileLocation } from '@corvane/bridge/cross-profile/transferJob.ts';
import { visibleName } from '@corvane/bridge/visibleText.ts';
import { nameAmong, savedAccountsStore } from '../connections/index.ts';
import type { Route } from './place.ts';

/** As in "Profiles: Work → Home": two buckets may have one name. */
export function nameProfiles({ source, destination }: Route): string {
  const { accounts } = savedAccountsStore.getState();
  const nameOf = ({ accountId }: CrossProfileLocation) => {
    const account = accounts.find(({ id }) => id === accountId);
    // A route can still name an account that was removed since.
    return account ? visibleName(nameAmong(accounts, account)) : 'deleted profile';
  };
  return `Profiles: ${nameOf(source)} → ${nameOf(destination)}`;
}

import { isSameEndpoint } from '@corvane/bridge/connections/isSameEndpoint.ts';
import type { LeftWork } from '@corvane/bridge/connections/leftWork.ts';
import { createStore, useStore } from 'zustand';
import { untilSessionSettles } from '../session/actualSession.ts';
import type { SavedAccount } from '../stores/savedAccount.ts';
import { savedAccountsStore } from '../stores/savedAccountsStore.ts';

/** What waits in other accounts, as the window has last heard. */
export const leftWorkStore = createStore<{ works: readonly LeftWork[] }>()(() => ({ works: [] }));

/** Finds out what waits now. It never fails: nothing depends on it. */
export async function readLeftWork(): Promise<readonly LeftWork[]> {
  try {
    // Before a sign-in has ended everybody's work seems to wait.
    await untilSessionSettles();
    leftWorkStore.setState(await api.listLeftWork());
  } catch (error) {
    console.warn('[connections] What waits in other accounts is not known:', error);
  }
  return leftWorkStore.getState().works;
}

/** The saved account whose work waits; none when the user has removed it. */
export function findAccountOf({ endpoint, profileName }: LeftWork): SavedAccount | undefined {
  const endpointUrl = endpoint === 'aws' ? undefined : endpoint;
  return savedAccountsStore
    .getState()
    .accounts.find(
      (account) =>
        isSameEndpoint(account.endpointUrl, endpointUrl) &&
        [account.profileName, account.label].includes(profileName ?? ''),
    );
}

/** The work that waits in a saved account. */
export function useLeftWorkOf({ id }: SavedAccount): LeftWork | undefined {
  return useStore(leftWorkStore, ({ works }) => works.find((work) => findAccountOf(work)?.id === id));
}

/** Whether folders are synced in other accounts. */
export function useHasSyncedElsewhere(): boolean {
  return useStore(leftWorkStore, ({ works }) => works.some(({ counts }) => counts.syncedFolders));
}

import type { Failure } from '@corvane/bridge/failure.ts';
import { createStore } from 'zustand';
import { askToDiscardInspectorChanges } from '../../window/index.ts';
import { mayLeaveHalfDone } from '../left-work/mayLeaveHalfDone.ts';
import { savedAccountsStore } from '../stores/savedAccountsStore.ts';
import { cancelSignIns } from './actualSession.ts';

/** Where a switch leads. */
interface Destination {
  label: string;
  /** Of a saved account. */
  id?: string | undefined;
}

/** What a switch answers that the user has decided against: nobody needs to tell them. */
export interface Stayed extends Failure {
  hasStayed: true;
}

/** The switch under way, during which the window takes no input but its cancellation. */
export const accountSwitchStore = createStore<{ destination: Destination | undefined }>()(() => ({
  destination: undefined,
}));

/**
 * The way out of an account, for everything in the window that leads to another one. `signIn` signs in and shows the new
 * account. Until it has succeeded the account before stays as it is, with all that runs and is unsaved there.
 */
export async function changeAccount<Reply extends { success: boolean }>(
  { id, label }: Destination,
  signIn: () => Promise<Reply>,
): Promise<Reply | Stayed> {
  const isLeft = !id || id !== savedAccountsStore.getState().activeAccountId;
  const discardEdits = isLeft ? await askToDiscardInspectorChanges() : () => {};
  if (!discardEdits) return stay('Your unsaved changes were kept.');
  if (isLeft && !(await mayLeaveHalfDone())) return stay('You have stayed in this account.');

  const destination = { id, label };
  const isCurrent = () => accountSwitchStore.getState().destination === destination;
  accountSwitchStore.setState({ destination });
  try {
    // The last one asked for wins, also over one that the program has begun by itself.
    await cancelSignIns();
    if (!isCurrent()) return stay(cancelled);
    const reply = await signIn();
    if (!reply.success && !isCurrent()) return stay(cancelled);
    if (reply.success) discardEdits();
    return reply;
  } catch (error) {
    if (!isCurrent()) return stay(cancelled);
    throw error;
  } finally {
    if (isCurrent()) accountSwitchStore.setState({ destination: undefined });
  }
}

/** Leaves the user signed in as they are. */
export function cancelSwitch(): Promise<void> {
  accountSwitchStore.setState({ destination: undefined });
  return cancelSignIns();
}

/** Settles once the window takes input again. */
export function untilSwitched(): Promise<void> {
  return new Promise((resolve) => {
    if (!accountSwitchStore.getState().destination) return resolve();
    const end = accountSwitchStore.subscribe(({ destination }) => {
      if (destination) return;
      end();
      // By then the cover is gone, and has given the focus back.
      setTimeout(resolve);
    });
  });
}

const cancelled = 'The switch was cancelled.';

function stay(error: string): Stayed {
  return { success: false, hasStayed: true, error };
}

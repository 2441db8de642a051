import { confirmDiscardInspectorChanges } from '../../window/index.ts';
import type { SavedAccount } from '../stores/savedAccount.ts';
import { savedAccountsStore } from '../stores/savedAccountsStore.ts';

/** Asks about unsaved edits before another account takes the place of the active one. Renewing that leaves them alone. */
export async function mayLeaveAccount(next: SavedAccount | undefined): Promise<boolean> {
  const { activeAccountId } = savedAccountsStore.getState();
  return (next !== undefined && next.id === activeAccountId) || (await confirmDiscardInspectorChanges());
}

/*
 * Opens what a chosen palette row stands for. The kind of its target decides: commands go on to
 * `executePaletteEntry`, documentation and buckets to the context's callbacks, and recent objects
 * and accounts to the two functions below, which need several steps.
 */
import { messageOf } from '../../answers/messageOf.ts';
import {
  type SavedAccount,
  type SwitchResult,
  savedAccountsStore,
  switchToSavedAccount,
} from '../../connections/index.ts';
import {
  confirmDiscardInspectorChanges,
  folderOf,
  inspectorStore,
  type RecentObject,
  seekItem,
} from '../../window/index.ts';
import { executePaletteEntry } from './executePaletteEntry.ts';
import type { PaletteContext } from './paletteContext.ts';
import type { PaletteItem } from './paletteItem.ts';

/** Does what the row is for. */
export async function runPaletteItem({ opens }: PaletteItem, context: PaletteContext): Promise<void> {
  if (opens.kind === 'command') await executePaletteEntry(opens.entry, context);
  else if (opens.kind === 'object') await openRecentObject(opens.object, context);
  else if (opens.kind === 'account') await switchAccount(opens.account, context);
  else if (opens.kind === 'docs') await context.onOpenDocs(opens.pageId);
  else await context.onSelectBucket(opens.bucket);
}

async function openRecentObject({ bucket, key }: RecentObject, context: PaletteContext): Promise<void> {
  // Asks before anything has moved, so a refusal leaves the bucket, the folder and the pane as
  // they were.
  if (!(await confirmDiscardInspectorChanges())) return;
  // The bucket and the object's folder come first; then the pane is opened, the object selected in
  // it and the list asked to seek it.
  await context.onSelectBucket(bucket, folderOf(key));
  const { setOpen, setSelectedObjectKey } = inspectorStore.getState();
  await setOpen(true);
  await setSelectedObjectKey(key);
  seekItem({ bucketName: bucket, key, isAskedFor: true });
}

async function switchAccount(account: SavedAccount, { push }: PaletteContext): Promise<void> {
  // Choosing the account in use does nothing and says nothing.
  if (account.id === savedAccountsStore.getState().activeAccountId) return;
  // A rejected switch becomes a failed result, so that both ways of failing are reported by the
  // code below.
  const result = await switchToSavedAccount(account).catch(
    (error): SwitchResult => ({ success: false, error: messageOf(error, '') }),
  );
  // A failure is kept quiet when the result says that the user has stayed or has to sign in again.
  if (result.success) push({ variant: 'success', title: 'Account switched', message: account.label });
  else if (!result.hasStayed && !result.reauthenticationRequired)
    push({
      variant: 'error',
      title: 'Switch failed',
      message: result.error || 'Could not switch accounts.',
    });
}

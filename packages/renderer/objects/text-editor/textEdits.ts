import type { ObjectAddress } from '@corvane/bridge/objects/browsing.ts';
import { visibleName } from '@corvane/bridge/visibleText.ts';
import { createStore } from 'zustand';
import { askToConfirm, shortenName } from '../../ui/index.ts';
import { folderOf } from '../../window/index.ts';

/** The text of an object as it was read. */
export interface OpenedText {
  /** The text as it is stored, with its own line ends. */
  text: string;
  contentType: string;
  eTag: string;
}

/** What the user has made of it in the editor and not saved. */
export interface UnsavedText extends ObjectAddress {
  /** From `connectionKey`: another server may have such an object. */
  connection: string;
  opened: OpenedText;
  text: string;
}

/** An edit stays when its dialog goes without being closed, as when another tool is opened or the session ends. */
export const textEditsStore = createStore<{ edits: readonly UnsavedText[] }>()(() => ({ edits: [] }));

/** Asks before unsaved texts are lost. Answers whether to go on: there were none, or the user let them go. */
export async function confirmDiscardTexts(
  isLost: (edit: UnsavedText) => boolean = () => true,
): Promise<boolean> {
  const lost = textEditsStore.getState().edits.filter(isLost);
  if (lost.length === 0) return true;
  const names = lost.map(quotedName);
  const agreed = await askToConfirm({
    title: 'Discard changes?',
    message: `What you have changed in ${names.join(', ')} is not saved. Discard it and continue? Cancel to keep editing.`,
    confirmLabel: 'Discard changes',
  });
  if (agreed)
    textEditsStore.setState(({ edits }) => ({ edits: edits.filter((edit) => !lost.includes(edit)) }));
  return agreed;
}

/** What users are told that they edit, as in “a.txt”. */
export function quotedName({ key }: UnsavedText): string {
  return `“${visibleName(shortenName(key.slice(folderOf(key).length)))}”`;
}

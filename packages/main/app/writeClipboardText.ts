import { MAX_CLIPBOARD_LENGTH } from '@corvane/bridge/app/clipboard.ts';
import type { Shell } from '@corvane/shell';

/** Puts a text on the clipboard, and fails unless the clipboard then holds exactly this text. */
export async function writeClipboardText(clipboard: Shell['clipboard'], value: unknown): Promise<void> {
  if (typeof value !== 'string' || value.length > MAX_CLIPBOARD_LENGTH || value.includes('\0')) {
    throw new Error('Invalid clipboard text');
  }
  if ((await clipboard.writeText(value)) !== value) {
    throw new Error('Could not verify clipboard contents. Please try copying again.');
  }
}

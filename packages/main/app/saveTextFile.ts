/*
 * Checks an untyped input, lets the user pick a place and writes the text there. A cancelled
 * dialog or a failed write comes back as a result, not as a thrown error.
 */
import { writeFile } from 'node:fs/promises';
import { extname } from 'node:path';
import type { SavedTextFile } from '@corvane/bridge/app/requests.ts';
import type { Shell, ShellWindow } from '@corvane/shell';
import { messageOf } from '../errors/messageOf.ts';
import { fieldsOf } from '../requests/isRecord.ts';

/** Writes a text to a file that the user chooses. Only the name that is proposed comes from the window. */
export async function saveTextFile(
  dialogs: Pick<Shell['dialogs'], 'showSaveDialog'>,
  parent: ShellWindow | null,
  input: unknown,
): Promise<SavedTextFile> {
  const { name, text } = fieldsOf(input);
  // Passes a name such as report-1.txt, but none with a slash, a space or a second dot, so the
  // proposal cannot point into another folder.
  if (typeof name !== 'string' || !/^[\w-]+\.\w+$/.test(name) || typeof text !== 'string') {
    return { success: false, error: 'Nothing to save' };
  }
  try {
    const chosen = await dialogs.showSaveDialog({
      parent,
      title: `Save ${name}`,
      defaultPath: name,
      filters: [{ name: 'Text', extensions: [extname(name).slice(1)] }],
    });
    if (chosen.canceled) return { success: false, canceled: true, error: 'Canceled' };
    await writeFile(chosen.path, text);
    return { success: true, filePath: chosen.path };
  } catch (error) {
    return { success: false, error: messageOf(error) };
  }
}

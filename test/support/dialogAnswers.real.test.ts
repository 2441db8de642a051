/*
 * Runs one message box and three choosers through a real window, with the replies queued
 * beforehand, and checks that each dialog reports what its own reply did.
 */
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { Dialogs } from '@corvane/shell/dialogs/dialogs.ts';
import { expect, it } from 'vitest';
import { answerDialogs } from './dialogAnswers.ts';
import { connect } from './launchApp.ts';
import { testWindows } from './testWindows.ts';

it('answers message boxes and choosers in the order in which they open', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'corvane-answers-'));
  const [a, b, c] = ['a.txt', 'b.txt', 'c.txt'].map((name) => join(folder, name)) as [string, string, string];
  // Only the files to be opened exist; c.txt is missing, so the save chooser closes without asking
  // about a replacement.
  for (const path of [a, b]) writeFileSync(path, '');
  await using shell = testWindows('--remote-debugging-port=0');
  const parent = await shell.open();
  // This must come before the first dialog, as the listener hears only of pages that open later.
  answerDialogs(await connect(shell.profileFolder), [
    { press: 'Close Anyway' },
    { choose: [a, b] },
    { choose: [folder] },
    { save: c },
  ]);
  const dialogs = new Dialogs(shell.windows, join('build', 'dialogs'));
  // The awaits run in turn, so one dialog is done before the next opens. Response 1 is the index
  // of "Close Anyway".
  expect([
    await dialogs.showMessageBox({
      parent,
      type: 'warning',
      message: 'Busy',
      buttons: ['Cancel', 'Close Anyway'],
    }),
    await dialogs.showOpenDialog({ parent, select: 'files' }),
    await dialogs.showOpenDialog({ parent, select: 'folder' }),
    await dialogs.showSaveDialog({ parent }),
  ]).toEqual([
    { response: 1 },
    { canceled: false, paths: [a, b] },
    { canceled: false, paths: [folder] },
    { canceled: false, path: c },
  ]);
  rmSync(folder, { recursive: true });
});

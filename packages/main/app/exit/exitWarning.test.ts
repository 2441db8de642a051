/*
 * Checks the wording of the question before an exit, since the user decides by that text alone.
 * The first test goes through the causes with work that is running, the second covers work that
 * waits in other accounts while nothing runs here.
 */
import { expect, it } from 'vitest';
import { exitWarning } from './exitWarning.ts';

const uploads = { phrase: 'file uploads', rank: 1 };
const deletions = { phrase: 'deletions', rank: 10, outcome: 'Deletions end halfway.' };

// Two deletions give their phrase and their outcome only once. Outcomes follow the sentence about
// the ending, which `hide` lacks because the program goes on. The closing question is left out for
// `quit`.
it.each([
  [
    'window',
    [uploads],
    'There are active file uploads. Closing the window quits Corvane: resumable uploads and syncs are paused, downloads are cancelled, and unsynced changes will be picked up on next launch. Do you want to continue?',
  ],
  [
    'window',
    [deletions, deletions],
    'There are active deletions. Closing the window quits Corvane: resumable uploads and syncs are paused, downloads are cancelled, and unsynced changes will be picked up on next launch. Deletions end halfway. Do you want to continue?',
  ],
  [
    'quit',
    [uploads, deletions],
    'There are active file uploads and deletions. Closing the application will pause resumable uploads and syncs, and cancel downloads. Unsynced changes will be picked up on next launch. Deletions end halfway.',
  ],
  [
    'hide',
    [{ phrase: 'edits of texts', rank: 0, outcome: 'Texts that are not saved will be lost.' }],
    'There are active edits of texts. Texts that are not saved will be lost. Do you want to continue?',
  ],
] as const)('tells before a %s what runs, and what becomes of it', (cause, running, detail) => {
  expect(exitWarning(running, cause).detail).toBe(detail);
});

// The buttons keep the order of the accounts, and the caller relies on that to find the chosen
// one: index 2 is `home`, index 3 is `work`.
it('says what waits in other accounts, with a button for each', () => {
  const home = { profileName: 'home', endpoint: 'aws', counts: { folderMoves: 1 } };
  const work = { profileName: 'work', endpoint: 'aws', counts: { uploads: 31, syncedFolders: 2 } };
  expect(exitWarning([], 'window', [home, work])).toMatchObject({
    message: 'Not everything is done yet',
    detail:
      '1 folder move of “home” waits until you are back there. 31 uploads and 2 synced folders of “work” wait until you are back there. Do you want to continue?',
    buttons: ['Cancel', 'Close Anyway', 'Go to “home”', 'Go to “work”'],
  });
});

import { expect, it } from 'vitest';
import { exitWarning, joinList } from './exitWarning.ts';

it.each([
  [['file uploads'], 'file uploads'],
  [['file uploads', 'downloads'], 'file uploads and downloads'],
  [['file uploads', 'downloads', 'folder syncs'], 'file uploads, downloads, and folder syncs'],
])('joins %j as a sentence has it', (parts, text) => {
  expect(joinList(parts)).toBe(text);
});

const uploads = { phrase: 'file uploads', rank: 1 };
const deletions = { phrase: 'deletions', rank: 10, outcome: 'Deletions end halfway.' };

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

/*
 * Static help page on renaming files and folders, which S3 can only do by copying and deleting.
 */
import type { DocsPageText } from '../../docsPage.ts';

/**
 * The order of copy, check and delete carries the promise in the last section: an object may be in
 * both places for a moment, but not in neither. If a move of 10,000 files stops after 4,000, those
 * are in the new folder and 6,000 in the old.
 */
export const renamingObjects: DocsPageText = {
  id: 'renaming-objects',
  title: 'Renaming and Moving',
  sections: [
    {
      heading: 'Rename a File',
      content:
        'S3 cannot rename. Corvane copies the file to the new name, checks the copy, and only then deletes the old one. Links to the old name stop working.',
    },
    {
      heading: 'Rename or Move a Folder',
      content:
        'A folder of 10,000 files is 10,000 copies. You see their number and cost before anything begins.',
      steps: [
        'Go to where you see the folder in the list.',
        'Point at it and press “Rename or move folder”.',
        'Change the last part of the path to rename it, or all of it to move it.',
        'Press “Review move”, read the warnings, and tick that you have.',
        'Press “Start move”. “Transfers” shows how far it is.',
      ],
    },
    {
      heading: 'If It Breaks Off',
      content:
        'What has moved is in the new folder, the rest in the old one, and nothing is in neither. Go on from “Transfers”.',
    },
  ],
  relatedPages: ['browsing-objects', 'cross-profile-transfer'],
};

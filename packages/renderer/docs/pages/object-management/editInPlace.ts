/*
 * Static help page on editing an object in a local program, with each save sent back.
 */
import type { DocsPageText } from '../../docsPage.ts';

/**
 * The steps end with stopping the session, since until then each save in the program still goes to
 * the bucket. The conflict section names three choices: one drops the local work, one keeps both
 * under different names, and one replaces the other person's change.
 */
export const editInPlace: DocsPageText = {
  id: 'edit-in-place',
  title: 'Editing in Your Own Programs',
  sections: [
    {
      heading: 'How It Works',
      content:
        '“Edit in local app” fetches the file and opens it in the program that your computer uses for it. Each save there goes back to the bucket by itself. Files up to 1 GB can be edited so.',
      steps: [
        'Open the menu of a file and choose “Edit in local app”.',
        'Read what each save will do, tick that you have, and go on.',
        'Work and save as always.',
        'Stop the session in “Transfers” when you are done.',
      ],
    },
    {
      heading: 'When Somebody Else Was Faster',
      content:
        'If the object has changed since you opened it, nothing is overwritten. You choose: “Keep theirs”, “Save mine as copy” or “Overwrite”.',
    },
    {
      heading: 'Without a Network',
      content:
        'Your saves are kept on this computer, and go up when there is a network again. Until then the session says so, and Corvane reminds you at the next start.',
    },
  ],
  relatedPages: ['finder-explorer-drives', 'transfers-panel'],
};

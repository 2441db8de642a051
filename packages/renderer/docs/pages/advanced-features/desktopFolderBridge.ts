/*
 * Help text for the jump from a synced folder in the program to the same folder on the desktop,
 * kept as plain data.
 */
import type { DocsPageText } from '../../docsPage.ts';

/**
 * The last section keeps readers from taking this for the virtual drive: here the files are real
 * ones on the computer. optionalVirtualDrive.ts and teamAccessHub.ts refer to this id, so it
 * cannot be renamed alone.
 */
export const desktopFolderBridge: DocsPageText = {
  id: 'desktop-folder-bridge',
  title: 'Desktop Folder Bridge',
  sections: [
    {
      heading: 'What It Is For',
      content:
        'From a synced folder in Corvane to the same folder on your desktop, with one click. “Open folder” stands on the card of each profile in Folder Sync.',
    },
    {
      heading: 'What Is Checked',
      content:
        'The folder must still be there, and be the one that you chose. A link that leads elsewhere is not followed.',
    },
    {
      heading: 'What It Is Not',
      content:
        'No drive: the folder has real files on this computer. Open and change them with any program, and Folder Sync takes care of the rest.',
    },
  ],
  relatedPages: ['crash-proof-transfers', 'safe-workflow-recipes', 'cost-permission-preflight'],
};

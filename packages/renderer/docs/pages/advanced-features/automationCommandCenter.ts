/*
 * Explains the overview of work that the app does by itself. Its main point is the line between
 * such work, which rests while the app is closed, and rules that AWS carries out.
 */
import type { DocsPageText } from '../../docsPage.ts';

/**
 * It has neither steps nor tips, only plain sections. The related pages lead to the kinds of work
 * that are counted.
 */
export const automationCommandCenter: DocsPageText = {
  id: 'automation-command-center',
  title: 'Automation Command Center',
  sections: [
    {
      heading: 'What It Shows',
      content:
        'What Corvane does by itself for this account: transfers, synced folders, scans by schedule. You find it in Operate, on the overview. Each line opens the place where you can pause or mend it.',
    },
    {
      heading: 'How It Counts',
      content:
        'Only the account that you are in is counted. Work of other accounts waits until you are back there.',
    },
    {
      heading: 'What It Cannot Do',
      content:
        'All of it rests while Corvane is closed. For what must happen at night, let AWS do it: replication, lifecycle rules and functions run without you.',
    },
  ],
  relatedPages: [
    'safe-workflow-recipes',
    'security-control-center',
    'crash-proof-transfers',
    'desktop-folder-bridge',
  ],
};

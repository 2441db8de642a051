/*
 * Static help page on the list of everything that moves data, and on pausing, resuming and
 * repairing it.
 */
import type { DocsPageText } from '../../docsPage.ts';

/**
 * Several pages send readers here by the id 'transfers-panel', among them those on downloading and
 * on editing in place, so a new id has to be carried into their relatedPages. It and the page on
 * upload progress link to each other.
 */
export const transfersPanel: DocsPageText = {
  id: 'transfers-panel',
  title: 'Transfers',
  sections: [
    {
      heading: 'What Is in It',
      content:
        'All that moves data, of this and earlier days: uploads, downloads, copies between buckets, moved folders, restores from an archive. Press the three dots in the top bar and choose “Transfers”. While something runs, a button of its own in the top bar counts it.',
    },
    {
      heading: 'Pausing and Going On',
      content:
        'Pause, resume, retry and cancel stand beside each. You can close Corvane at any time. What had begun waits there at the next start.',
      tips: [
        '“Clear finished” only tidies the list.',
        'An upload of another profile waits until you are back in that one.',
      ],
    },
    {
      heading: 'When Something Failed',
      content:
        'The row says why a transfer is stuck. After “AccessDenied” or “403”, ask for the permission first: retrying alone does not help. “Retry failed objects” leaves out what has arrived.',
    },
  ],
  relatedPages: ['upload-progress', 'crash-proof-transfers'],
};

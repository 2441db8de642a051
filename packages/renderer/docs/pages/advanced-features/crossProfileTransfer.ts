/*
 * Covers copying between two saved profiles, from a single transfer through moving a whole bucket
 * to repeated syncing. It names the safeguards wherever something may be deleted.
 */
import type { DocsPageText } from '../../docsPage.ts';

/**
 * “Move after verification” depends on its order of copy, check, delete: if the copy fails its
 * check, the source is still there. The list of what a migration leaves behind matters most when
 * the old bucket is deleted at the end, as its policy and notifications then go with it.
 */
export const crossProfileTransfer: DocsPageText = {
  id: 'cross-profile-transfer',
  title: 'Cross-Profile Transfer & Sync',
  sections: [
    {
      heading: 'What It Is For',
      content:
        'From one account to another, or from AWS to a server of your own, though neither knows the other. Both have to be saved profiles.',
    },
    {
      heading: 'Start a Transfer',
      content:
        'Choose “Transfer this prefix” in the menu “More”, or “Transfer” for what you have ticked. “Run preflight” tells whether both sides let you, and by which way the data goes.',
      tips: [
        '“Move after verification” deletes a file only when its copy has been checked.',
        'Where AWS can copy directly, nothing passes through your computer.',
      ],
    },
    {
      heading: 'Transfer Center',
      content:
        'All transfers with their progress and failures, kept over restarts. “Retry failures” leaves out what has arrived.',
    },
    {
      heading: 'Migrate a Bucket',
      content:
        '“Migrate bucket to profile” sends everything, and deletes the old bucket at the end if you want that. Versioning, lifecycle rules, tags and some other settings come along, its policy and notifications do not.',
    },
    {
      heading: 'Compare & Sync',
      content:
        'For two places that are to stay alike. Each run compares first, and stops when more would be deleted than you have allowed.',
      tips: ['Schedules run while Corvane is open.'],
    },
  ],
  relatedPages: ['cross-bucket-ops', 'folder-sync-overview', 'multi-account'],
};

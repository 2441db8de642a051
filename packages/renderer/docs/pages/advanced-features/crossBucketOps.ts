/*
 * Describes comparing two places and then making them alike. Comparing and copying are separate
 * sections because the first changes nothing and the second can delete.
 */
import type { DocsPageText } from '../../docsPage.ts';

/**
 * The right side is the target throughout. A file that exists only there survives “Apply update”
 * and is deleted by “Mirror target”. One that is newer there is kept by the first and replaced by
 * the second. The last step under “Making Them Alike” is the other way for two buckets, not a
 * continuation of the first two. “Compare & Sync” at the end is a section of the page on transfers
 * between profiles.
 */
export const crossBucketOps: DocsPageText = {
  id: 'cross-bucket-ops',
  title: 'Two-Pane Compare & Sync',
  sections: [
    {
      heading: 'Overview',
      content:
        'Two places side by side, a folder of this computer and one in a bucket, or two in buckets. You see what differs before anything is copied. Choose “Developer tools” in the menu “More”, and there “Two-Pane Sync”.',
    },
    {
      heading: 'Comparing',
      content: 'A comparison changes nothing.',
      steps: [
        'Choose a place on each side.',
        'Press “Dry-run compare”.',
        'If size and date are not enough for you, press “Verify content checksums”. That downloads the files, and needs a folder of this computer on one side.',
      ],
    },
    {
      heading: 'Making Them Alike',
      content:
        'With a folder of this computer on one side, “Apply update” copies what is new or newer, and “Mirror target” also replaces what is newer there, and deletes what only the target has. The right side is the target.',
      steps: [
        'Read how much each of the two would copy, replace and delete.',
        'Press “Apply update” or “Mirror target” within 15 minutes. After that, compare again.',
        'Between two buckets, select what you want on one side instead, and press “Copy”.',
      ],
      tips: [
        'What changes between the comparison and the copy is left alone.',
        'A folder is compared for up to 10,000 files.',
      ],
    },
    {
      heading: 'Again Next Week',
      content:
        '“Save workspace” keeps both places, and “Open saved workspace” brings them back. For something that is to run by itself, take Folder Sync or “Compare & Sync”.',
    },
  ],
  relatedPages: [
    'browsing-objects',
    'replication-rules',
    'cost-permission-preflight',
    'crash-proof-transfers',
  ],
};

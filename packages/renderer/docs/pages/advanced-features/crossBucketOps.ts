import type { DocsPageText } from '../../docsPage.ts';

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
        'Press “Verify content checksums” if size and date are not enough for you. That downloads the files.',
      ],
    },
    {
      heading: 'Making Them Alike',
      content: '“Update” copies what is new or newer. “Mirror” also deletes what only the target has.',
      steps: [
        'Choose “Update” or “Mirror”.',
        'Read how much would be copied and deleted.',
        'Apply it within 15 minutes. After that, compare again.',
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

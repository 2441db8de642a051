/*
 * Supplies the help text on searching the buckets of several saved profiles, including what such a
 * search leaves out.
 */
import type { DocsPageText } from '../../docsPage.ts';

/**
 * The gaps matter as much as the hits, since a missing file may lie in a skipped profile or beyond
 * the listed part. A bucket of 50,000 objects without a fresh index is covered for its first
 * 10,000, so the other 40,000 stay unseen.
 */
export const crossBucketSearch: DocsPageText = {
  id: 'cross-bucket-search',
  title: 'Global Object Search Across Accounts',
  sections: [
    {
      heading: 'When to Use It',
      content:
        'You know that the file exists, but not in whose account. This search goes through the buckets of several saved profiles, while you stay signed in to your own.',
    },
    {
      heading: 'Searching',
      content: 'It stands in Operate, on the overview.',
      steps: [
        'Open Operate and find “Search all accounts”.',
        'Clear the profiles that need not be searched.',
        'Type at least two characters of the name.',
        'Press “Search”, and read how many requests it may take.',
        'Click the right file. Its folder opens.',
      ],
    },
    {
      heading: 'What It Leaves Out',
      content: 'Under the results stands what was not searched, and why.',
      tips: [
        'A profile whose session has ended is left out. That of Identity Center ends when you go to a profile with access keys.',
        'Of each bucket without a fresh local index only the first 10,000 objects are listed.',
        'Showing a file of another profile switches to that one.',
      ],
    },
  ],
  relatedPages: ['in-bucket-search', 'global-search'],
};

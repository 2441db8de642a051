/*
 * Supplies the help text on searching the buckets of the current profile by a piece of a file's
 * name, with its cost and limits.
 */
import type { DocsPageText } from '../../docsPage.ts';

/**
 * The cost grows with the objects listed, not with the hits: a bucket of 250,000 objects takes 250
 * requests even if nothing fits. That is why the text sends users who know the bucket to the
 * search inside it.
 */
export const globalSearch: DocsPageText = {
  id: 'global-search',
  title: 'Search Across Buckets',
  sections: [
    {
      heading: 'What It Does',
      content:
        "It looks for a piece of a file's name in every bucket of the profile that you are in. Features of Corvane that fit are offered, too.",
    },
    {
      heading: 'Searching',
      content: 'Take a longer piece of the name: short ones have too many hits.',
      steps: [
        'Click “Search across buckets” in the top bar.',
        'Type a part of the name.',
        'Go through the results with the arrow keys.',
        'Press Enter to open the folder with that file.',
      ],
    },
    {
      heading: 'Cost and Limits',
      content:
        'Each bucket is listed, which is a request for every 1,000 objects. A local index does not help here. If you know the bucket, open it and search there.',
      tips: [
        'Buckets that you may not list are counted at the end.',
        'Of each bucket you get the first 50 files that fit.',
      ],
    },
  ],
  relatedPages: ['in-bucket-search', 'cross-bucket-search', 'command-palette', 'local-inventory-index'],
};

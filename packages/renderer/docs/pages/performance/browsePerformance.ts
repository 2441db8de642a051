/*
 * Supplies the help text on how browsing stays quick and what it costs in requests and downloads.
 * It moves from paging and scrolling to sorting, then to the gallery, where whole files are
 * fetched and size limits apply.
 */
import type { DocsPageText } from '../../docsPage.ts';

/**
 * The gallery limits work as steps: a 4 MB picture loads by itself, a 7 MB one waits for a click,
 * and a 12 MB one is not shown. Apart from these, the folder total of 50 MB is reached after ten
 * pictures of 5 MB. For paging, a dollar per 200,000 requests comes to half a cent per 1,000.
 */
export const browsePerformance: DocsPageText = {
  id: 'browse-performance',
  title: 'Browse Performance',
  sections: [
    {
      heading: 'Fast Folder and Page Navigation',
      content:
        'Folders that you have seen are there at once, and the next page is fetched before you ask for it.',
      tips: [
        'Each page costs one request. 200,000 of them cost about a dollar.',
        '“Refresh objects” asks S3 again.',
        'If a list comes slowly, switch on request timing in the command palette. It tells how long S3 took.',
      ],
    },
    {
      heading: 'Continuous Scrolling',
      content:
        'The list grows as you scroll. Only the rows that you see are drawn, so a long one is no slower than a short one.',
      tips: [
        '“Pages” has 100 rows at a time instead.',
        'Your choice holds for all buckets.',
        'Home and End go to the ends of what is loaded.',
        'The line below the list says whether there is more.',
      ],
    },
    {
      heading: 'Sorting, Selection and Load All',
      content:
        'Sorting and selecting all work on what is loaded. “Load all…” says what the rest costs, and stops at 100,000 objects.',
      tips: [
        'The largest file of a large folder? Load all, then sort.',
        'For a whole bucket, use the local index.',
      ],
    },
    {
      heading: 'Gallery View',
      content: 'Each picture is a download of the whole file.',
      tips: [
        'Pictures of more than 5 MB, and those in classes that bill reading, wait for a click.',
        'Pictures of more than 10 MB are not shown.',
        'After 50 MB in one folder it stops and asks.',
        'Archived pictures have to be restored first.',
      ],
    },
    {
      heading: 'While Much Is Going On',
      content: 'Uploads, scans and searches run outside the window, so you can go on browsing meanwhile.',
    },
  ],
  relatedPages: ['workspace-modes', 'inventory-config', 'folder-sync-overview', 'crash-proof-transfers'],
};

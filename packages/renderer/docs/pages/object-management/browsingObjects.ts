/*
 * Static help page on moving through a bucket and on the limits of what a list shows.
 */
import type { DocsPageText } from '../../docsPage.ts';

/**
 * A key such as photos/2024/a.jpg appears as the folder photos with 2024 inside it. With 2,500
 * names, S3 needs three answers of up to 1,000, so sorting by size after the first orders only
 * 1,000 of them. The navigation text is in double quotes because it contains an apostrophe.
 */
export const browsingObjects: DocsPageText = {
  id: 'browsing-objects',
  title: 'Browsing Objects',
  sections: [
    {
      heading: 'Navigation',
      content:
        "S3 knows no folders, only long names. Corvane shows each part before a slash as one. Click a folder to open it, and a part of the path above the list to go back up. Somebody else's changes show once you press “Refresh objects”.",
      tips: [
        'A file opens its preview, or is shown in the Inspector while that is open.',
        'The three dots of a row hold all that can be done with it.',
      ],
    },
    {
      heading: 'Large Folders',
      content:
        'S3 gives out 1,000 names at a time, always by name. Sorting by size or date therefore only sorts what is loaded, and the line under the list says how much that is. Load all, or use a local index, before you trust such an order.',
    },
    {
      heading: 'Two Ways to See Files',
      content:
        '“List” has names, sizes and dates. “Gallery” has pictures, and fetches the whole file for each. The line under the gallery counts what that costs.',
    },
  ],
  relatedPages: ['viewing-buckets', 'object-filter', 'in-bucket-search'],
};

/*
 * Static help page on fetching a file, what that costs and why archived ones have to wait.
 */
import type { DocsPageText } from '../../docsPage.ts';

/**
 * Going on is tied to an unchanged object because joining the first half of one version to the
 * second half of another would give a broken file. Keep that condition when rewording.
 */
export const downloading: DocsPageText = {
  id: 'downloading',
  title: 'Downloading',
  sections: [
    {
      heading: 'One File',
      content:
        'Point at a row, press the arrow, agree to the cost and say where the file goes. A download that breaks off goes on where it stopped, as long as the file in the bucket is still the same.',
    },
    {
      heading: 'What It Costs',
      content:
        'AWS bills data that leaves it for the internet, beyond a free allowance each month. Files in the cheaper classes cost extra for each gigabyte that you read. Corvane says so before each download.',
    },
    {
      heading: 'Archived Files',
      content:
        'A file in Glacier Flexible Retrieval or Deep Archive cannot be read before it is restored. “Restore from Glacier” in its menu asks for that; it takes minutes to days.',
    },
  ],
  relatedPages: ['bulk-object-actions', 'transfers-panel'],
};

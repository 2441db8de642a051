/*
 * Holds the help text for the page that displays a bucket's settings, as one plain object with no
 * logic.
 */
import type { DocsPageText } from '../../docsPage.ts';

/**
 * The second section depends on each setting being fetched separately: a refused permission then
 * affects one line and leaves the rest valid. If loading is ever combined into one request, that
 * promise no longer holds.
 */
export const bucketProperties: DocsPageText = {
  id: 'bucket-properties',
  title: 'Bucket Properties',
  sections: [
    {
      heading: 'What It Shows',
      content:
        'All settings of a bucket on one page, to look at and not to change: its address and Region, size, versioning, who may get in, rules, website and tags. Open it with “Bucket properties” in the menu of the bucket. “Open in AWS Console” leads to the same bucket there.',
    },
    {
      heading: 'When Something Is Missing',
      content:
        'Each line is asked for on its own. Where you lack a permission, that line says so, and the others are still right.',
      tips: ['“Public access” deserves a look before you store anything private.'],
    },
  ],
  relatedPages: ['bucket-cost', 'public-access-block', 'bucket-versioning'],
};

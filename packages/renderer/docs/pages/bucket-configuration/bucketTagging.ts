/*
 * Help text on labelling buckets for billing and access.
 */
import type { DocsPageText } from '../../docsPage.ts';

/**
 * The billing section stresses that activation does not reach back: a tag activated on the 15th
 * leaves the first half of the month unsplit. Consistent spelling matters because tag keys are
 * case-sensitive, so Owner and owner count as two.
 */
export const bucketTagging: DocsPageText = {
  id: 'bucket-tagging',
  title: 'Bucket Tags',
  sections: [
    {
      heading: 'Overview',
      content:
        'Tags say whose a bucket is and what it is for. The bill can be split by them, and access can depend on them. Choose “Advanced features” in the menu “More”, and open the tab “Tags”.',
    },
    {
      heading: 'Tags on the Bill',
      content:
        'AWS shows a tag on the bill only after you have activated it there, and only for the time after that.',
      tips: ['Agree on a few keys, such as owner and project, and write them the same way everywhere.'],
    },
  ],
  relatedPages: ['object-tagging', 'cost-autopilot'],
};

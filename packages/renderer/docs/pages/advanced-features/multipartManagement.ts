/*
 * Help text on uploads in parts that were never finished: why they cost money, how to end them by
 * hand, and how a rule does it from then on.
 */
import type { DocsPageText } from '../../docsPage.ts';

/**
 * The two remedies differ in reach: the steps end uploads that exist now, the rule covers future
 * ones from other programs, too. moneyLeaksReport.ts links here by this id.
 */
export const multipartManagement: DocsPageText = {
  id: 'multipart-management',
  title: 'Multipart Upload Management',
  sections: [
    {
      heading: 'Overview',
      content:
        'Large files are uploaded in parts. When an upload is never finished, its parts stay, show up in no list, and are billed each month. Every program leaves some behind.',
    },
    {
      heading: 'Throwing Them Away',
      content: "Corvane's own running uploads are protected.",
      steps: [
        'Press the three dots beside the bucket and choose “Multipart Uploads”.',
        'Look at their age and what they cost.',
        'Tick those to end, or all that are older than some days.',
        'Confirm.',
      ],
    },
    {
      heading: 'Never Again',
      content: '“Apply rule” lets S3 do it by itself from now on, for every program.',
      tips: ['Seven days are enough for nearly everybody.'],
    },
  ],
  relatedPages: ['uploading', 'upload-progress', 'lifecycle-rules'],
};

/*
 * Describes how to write a bucket policy, from its meaning through the templates to saving. The
 * rule that a Deny beats every Allow comes first because the tip on locking yourself out rests on
 * it.
 */
import type { DocsPageText } from '../../docsPage.ts';

/**
 * The three related pages each link back to this id, so changing it here alone would break their
 * references. “Explain this denial” is also named on the page about denied access, and the two
 * should keep the same wording.
 */
export const bucketPolicy: DocsPageText = {
  id: 'bucket-policy',
  title: 'Bucket Policy Editor',
  sections: [
    {
      heading: 'What a Policy Does',
      content:
        'It says who may do what with the bucket and its files, from whatever account. A Deny always wins, against every Allow and against yourself.',
    },
    {
      heading: 'Templates',
      content:
        '“Apply template...” writes the usual ones: CloudFront only, HTTPS only, certain addresses only, another account. Words in capitals such as ACCOUNT_ID are yours to replace, and saving waits until you have.',
    },
    {
      heading: 'Changing It',
      content: 'What you save counts within seconds.',
      steps: [
        'Press the three dots beside the bucket and choose “Access Control”.',
        'Open the tab “Bucket Policy”.',
        'Press “Edit”.',
        'Start from a template, or press “Add Statement” in the “Builder”.',
        'Read the warnings. They name what strangers could do.',
        'Press “Save Policy”.',
      ],
      tips: [
        'You can lock yourself out. Then only the root user of the account can delete the policy.',
        'Earlier policies that you saved with Corvane are in the Inspector, behind “Side-by-side”.',
        '“403” after a change? “Explain this denial” finds the statement.',
      ],
    },
  ],
  relatedPages: ['bucket-acl', 'iam-policy-generator', 'public-access-block'],
};

/*
 * Help text on having S3 copy new files to a second bucket.
 */
import type { DocsPageText } from '../../docsPage.ts';

/**
 * The role is asked for before the steps because S3 does the copying under it, and a rule without
 * one cannot be completed. Storage doubles, so 100 GB here are billed as 200 GB in all. Older
 * files need the separate transfer named in the tip.
 */
export const replicationRules: DocsPageText = {
  id: 'replication-rules',
  title: 'Replication Rules',
  sections: [
    {
      heading: 'Overview',
      content:
        'S3 copies each new file to another bucket by itself, in the same Region or far away. It is no backup: what is overwritten here is overwritten there, too. Both buckets need versioning.',
    },
    {
      heading: 'Adding a Rule',
      content: 'You need a role that may read here and write there.',
      steps: [
        'Choose “Settings” in the menu “More”, and open the tab “Replication”.',
        'Press “Add Rule”.',
        'Paste the ARN of the role, and name the destination.',
        'Add a prefix if it is not for all files, and press “Add Rule” below.',
      ],
    },
    {
      heading: 'What to Watch',
      content: 'Storage is paid twice, and the way to another Region by the gigabyte.',
      tips: ['Files from before the rule are not copied. “Transfer this prefix” brings them over.'],
    },
  ],
  relatedPages: ['bucket-versioning'],
};

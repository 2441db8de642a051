/*
 * Help text on the figures CloudWatch has for a bucket, ending with a question they cannot answer.
 */
import type { DocsPageText } from '../../docsPage.ts';

/**
 * Size and file count come daily and free, while request metrics exist only for a configuration
 * and are billed, which is why the text advises deleting it afterwards. Old versions count towards
 * the size: a 1 GB file replaced twice in a versioned bucket shows as 3 GB.
 */
export const metricsAnalytics: DocsPageText = {
  id: 'metrics-analytics',
  title: 'Metrics & Analytics',
  sections: [
    {
      heading: 'Overview',
      content:
        'How large the bucket is, and what happens in it, as CloudWatch tells. Choose “Settings” in the menu “More”, and open the tab “Metrics”.',
    },
    {
      heading: 'Size and Number of Files',
      content:
        'AWS measures both once a day, for nothing. Old versions and unfinished uploads count as well, which explains most surprises.',
    },
    {
      heading: 'Requests',
      content:
        'Requests, errors and delays are only measured for what you name in a configuration. CloudWatch bills these metrics each month. Delete the configuration when you have found out what you wanted to know.',
    },
    {
      heading: 'Who Reads What',
      content:
        'Corvane cannot tell that. AWS can, by storage class analysis, which you switch on in its console: it watches for at least 30 days which files are still read, and is billed by their number.',
    },
  ],
  relatedPages: ['bucket-cost', 'inventory-config'],
};

/*
 * Help text for the report on storage costs that bring no use. It follows the reader's path:
 * starting a scan, reading the findings, comparing estimates with the bill, adding a rule against
 * a finding, and exporting the result.
 */
import type { DocsPageText } from '../../docsPage.ts';

/**
 * Warnings stand as `tips` beside the section they limit, so moving a section means moving its
 * tips with it. Those on rules matter most: a rule goes on deleting what arrives later, which a
 * reader who expects a single cleanup would miss. The section on estimates keeps list prices and
 * billed amounts apart, since discounts show in the latter alone. The cent for asking for the bill
 * and the day or two until a rule applies are typed by hand and follow no setting.
 */
export const moneyLeaksReport: DocsPageText = {
  id: 'money-leaks-report',
  title: 'Money Leaks Report',
  sections: [
    {
      heading: 'Opening It',
      content: 'It finds what you pay for without using it.',
      steps: [
        'Open the command palette and type “Money leaks”.',
        'Choose whether to look at one bucket or all.',
        'Press “Scan”, and read what it costs.',
        'Go on working: it tells you when it is done.',
      ],
    },
    {
      heading: 'What It Finds',
      content:
        'Unfinished uploads, old versions, logs without an end, delete markers without a file, files in a class that is too expensive, downloads that CloudFront would make cheaper, and invalidations beyond the free ones.',
      tips: [
        'The largest saving stands first.',
        '“Nothing found in what could be read” is no promise: look at what was left out.',
      ],
    },
    {
      heading: 'Estimated or Billed',
      content:
        'Amounts are estimates by list prices. “Compare with the last bill” puts what AWS has billed beside them.',
      tips: ['Your discounts are not in the estimates.', 'Asking for the bill costs one cent.'],
    },
    {
      heading: 'What the Scan Does',
      content:
        'It only reads, opens no file, and never sends more requests than you have allowed. Where a permission is missing, it goes on without, and says so.',
    },
    {
      heading: 'Per-Bucket Drill-Down',
      content: 'The same report for a single bucket looks more closely, as all requests go there.',
    },
    {
      heading: 'Mending With One Click',
      content:
        'Most findings have a rule that ends them. You see the rule, and which others the bucket has, before it is added.',
      tips: [
        'A rule deletes for good what it names, also what comes later.',
        'S3 applies it within a day or two.',
        'If somebody has changed the rules meanwhile, you are shown the new ones first.',
      ],
    },
    {
      heading: 'Taking It Along',
      content: '“Export” saves the report as a text for people or a table for a spreadsheet.',
    },
  ],
  relatedPages: ['cost-autopilot', 'multipart-management', 'lifecycle-rules', 'cost-permission-preflight'],
};

/*
 * Supplies the help text on querying a single file with S3 Select, and points to Athena where that
 * service fits better.
 */
import type { DocsPageText } from '../../docsPage.ts';

/**
 * The display limit and the cost are separate: a WHERE that matches one row of a 2 GB CSV shows a
 * tiny answer, but the reading is still paid for. GZIP and BZIP2 are tied to CSV and JSON because
 * S3 Select does not take Parquet files compressed as a whole.
 */
export const s3Select: DocsPageText = {
  id: 's3-select',
  title: 'S3 Select (SQL Queries)',
  sections: [
    {
      heading: 'Overview',
      content:
        'It asks one file a question in SQL, and S3 sends only the answer. AWS does not offer it to new customers any more: if yours is refused, take Athena.',
    },
    {
      heading: 'Asking',
      content: 'The file is the table s3object.',
      steps: [
        'Open the menu of a file and choose “Query with S3 Select”.',
        'Check the input format.',
        'Change the expression.',
        'Press “Run query”.',
      ],
      tips: ['Begin with LIMIT 10.'],
    },
    {
      heading: 'Formats',
      content:
        'CSV, JSON and Parquet, and the first two also packed with GZIP or BZIP2. If the format is wrong, the message says so.',
    },
    {
      heading: 'What SQL It Knows',
      content: 'SELECT, WHERE and LIMIT, with simple functions. There are no joins, and no sorting.',
    },
    {
      heading: 'Limits',
      content:
        'Only the first 10 MB of an answer are shown. You pay for what is read, not for what is shown.',
      tips: ['For several files, or more than one question, Athena is better.'],
    },
  ],
  relatedPages: ['previewing', 'browsing-objects'],
};

/*
 * Explains jobs that S3 runs by itself over a long list of files. It says first when a simpler way
 * will do, and puts what the job needs before the steps that ask for it.
 */
import type { DocsPageText } from '../../docsPage.ts';

/**
 * The steps end with two actions on purpose: the job is created suspended and starts only on
 * “Confirm”. Leaving out the last one would leave the reader with a job that never runs.
 */
export const batchOperations: DocsPageText = {
  id: 'batch-operations',
  title: 'S3 Batch Operations',
  sections: [
    {
      heading: 'Overview',
      content:
        'S3 itself tags, copies or restores millions of files from a list, while your computer is off. For some thousand, the actions below the list of objects are simpler and cheaper.',
    },
    {
      heading: 'What It Needs',
      content:
        'A list of the files as CSV or an S3 Inventory report, and a role that S3 may take on for the work. The report of the job needs a bucket, too.',
    },
    {
      heading: 'Making a Job',
      content: 'Nothing runs before you have confirmed it a second time.',
      steps: [
        'Choose “Advanced features” in the menu “More”, and open the tab “Batch”.',
        'Press “New job” and choose the operation.',
        'Name the list, the role and the bucket for the report.',
        'Press “Review exact job”.',
        'Press “Create suspended job”, then “Confirm” in the list of jobs.',
      ],
    },
    {
      heading: 'What It Costs',
      content:
        'AWS bills each job, each million files, and the requests that they cause. What a job has changed stays changed when you end it early.',
    },
  ],
  relatedPages: ['browsing-objects'],
};

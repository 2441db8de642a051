/*
 * Help text on rules that move or delete files by age, with the dangers and the limits of undoing
 * placed after the steps.
 */
import type { DocsPageText } from '../../docsPage.ts';

/**
 * The steps end with reading the changes, ticking and confirming, since S3 later acts without
 * asking again. The minimum billing periods explain the warning about cost: a file deleted 40 days
 * after moving to a class with a 90-day minimum is still billed for the other 50. In a versioned
 * bucket, expiry only adds a delete marker, so a second rule for old versions is needed before any
 * space is freed.
 */
export const lifecycleRules: DocsPageText = {
  id: 'lifecycle-rules',
  title: 'Lifecycle Rules',
  sections: [
    {
      heading: 'Overview',
      content:
        'A rule moves files to a cheaper class, or deletes them, when they have reached an age. S3 carries it out once a day, without Corvane and without asking again.',
    },
    {
      heading: 'Making a Rule',
      content: 'Start with a template: most buckets need the one that removes unfinished uploads.',
      steps: [
        'Choose “Settings” in the menu “More”, and open the tab “Lifecycle”.',
        'Press “Add Rule”, or choose one under “Templates”.',
        'Say which files it is for, by the beginning of their path, their tags or size.',
        'Say what is to happen and after how many days, and press “Add Rule” below.',
        'Read what would change, and tick that you have.',
        'Press “Confirm exact change set”.',
      ],
    },
    {
      heading: 'What to Watch',
      content:
        'Moving costs a request for each file, and the cheaper classes bill at least 30, 90 or 180 days. For many small files a move can cost more than it ever saves.',
      tips: [
        'A rule without a filter is for the whole bucket, also for what comes later.',
        'With versioning, expiry hides a file, and only the rule for old versions frees the space.',
      ],
    },
    {
      heading: 'Undoing One',
      content:
        'Delete the rule, and nothing more happens. What it has moved stays there, and what it has deleted comes back only from old versions.',
    },
  ],
  relatedPages: ['bucket-versioning', 'storage-class', 'intelligent-tiering'],
};

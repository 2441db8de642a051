/*
 * Supplies the help text on removing everything from a bucket while keeping the bucket and its
 * settings.
 */
import type { DocsPageText } from '../../docsPage.ts';

/**
 * Old versions, delete markers and unfinished uploads are named because a bucket can look empty
 * and still hold them. For the minimum term, take a class with 90 days: an object removed after 30
 * is still charged for the other 60.
 */
export const emptyingBucket: DocsPageText = {
  id: 'emptying-bucket',
  title: 'Emptying a Bucket',
  sections: [
    {
      heading: 'Emptying One',
      content: 'Everything in it goes, and the bucket with its settings stays.',
      steps: [
        'Press the three dots beside the bucket.',
        'Choose “Empty Bucket”.',
        'Read how much there is. Is it the right bucket?',
        'Press “Empty”.',
      ],
    },
    {
      heading: 'What Goes With It',
      content:
        'All old versions and delete markers go, too, and the parts of large files that have never arrived whole. Nothing brings them back.',
      tips: [
        'You can close the dialog: it goes on, and tells you when it is done.',
        'Emptying is free. Only objects in archive classes that are younger than their minimum term are charged to the end of that term.',
      ],
    },
  ],
  relatedPages: ['deleting-bucket', 'bucket-versioning'],
};

import type { DocsPageText } from '../../docsPage.ts';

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
        'All old versions and delete markers go, too, and the parts of uploads that never ended. No undelete brings them back.',
      tips: [
        'You can close the dialog: it goes on, and tells you when it is done.',
        'Deleting is free, but objects in archive classes that are younger than their minimum term are billed to its end.',
      ],
    },
  ],
  relatedPages: ['deleting-bucket', 'bucket-versioning'],
};

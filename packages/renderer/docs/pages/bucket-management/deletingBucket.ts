/*
 * Supplies the help text on deleting a bucket, and links to the page on emptying one, which links
 * back here.
 */
import type { DocsPageText } from '../../docsPage.ts';

/**
 * S3 refuses to delete a bucket that still holds anything, so the third step is a detour: the
 * reader empties the bucket, then starts again at the first step.
 */
export const deletingBucket: DocsPageText = {
  id: 'deleting-bucket',
  title: 'Deleting a Bucket',
  sections: [
    {
      heading: 'Deleting One',
      content: 'Only an empty bucket can be deleted. Corvane looks first, and offers to empty it.',
      steps: [
        'Press the three dots beside the bucket.',
        'Choose “Delete Bucket”.',
        'If something is left in it, press “Empty first…”, and begin again once it is empty.',
        'Press “Delete”.',
      ],
    },
    {
      heading: 'Before You Do',
      content: 'There is no way back, not even for AWS.',
      tips: [
        'The name becomes free, and a stranger can take it. Whatever still writes there then writes to them.',
        'Look for what depends on the bucket first: websites, CloudFront, functions, logs of other buckets.',
      ],
    },
  ],
  relatedPages: ['emptying-bucket', 'viewing-buckets'],
};

/*
 * Supplies the help text on finding, opening and refreshing buckets, as static data.
 */
import type { DocsPageText } from '../../docsPage.ts';

/**
 * S3 lists the buckets of an account across Regions, so the list needs no Region choice. Listing
 * and opening are separate rights, which is why a deep link can work for someone whose list stays
 * empty.
 */
export const viewingBuckets: DocsPageText = {
  id: 'viewing-buckets',
  title: 'Viewing & Navigating Buckets',
  sections: [
    {
      heading: 'Bucket List',
      content:
        'All buckets that you may list stand on the left, whatever their Region. A click opens one. The three dots beside a name hold what can be done with the whole bucket. If your rights do not allow listing buckets, you can still open one by a deep link.',
    },
    {
      heading: 'The Region',
      content:
        'The top bar names the Region of the bucket that you are in. What you pay, and most things that work together with a bucket, depend on it. You cannot move a bucket to another Region, only copy it into a new one.',
    },
    {
      heading: 'Refreshing',
      content:
        'The list is as old as your sign-in. If a colleague has made a bucket since, press “Refresh Bucket List” above the list. This is a single request.',
    },
  ],
  relatedPages: ['creating-bucket', 'browsing-objects'],
};

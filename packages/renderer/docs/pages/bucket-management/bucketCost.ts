/*
 * Help text on estimating a month of storage for one bucket, and on why the result differs from
 * the bill.
 */
import type { DocsPageText } from '../../docsPage.ts';

/**
 * The estimate is measured size times list price for each class, so 500 GB at 0.02 per GB gives 10
 * a month. The last step points to the metric's date because files added since then are not
 * counted, and old versions can make the sum exceed the visible files.
 */
export const bucketCost: DocsPageText = {
  id: 'bucket-cost',
  title: 'Bucket Cost Estimation',
  sections: [
    {
      heading: 'What It Tells',
      content:
        'What a month of storage costs as the bucket is now, by storage class. Requests, transfer and everything else on your bill are not in it.',
    },
    {
      heading: 'Opening It',
      content: 'The bucket need not be open.',
      steps: [
        'Press the three dots beside the bucket.',
        'Choose “Cost estimate”.',
        'Look which storage class is the most expensive.',
        'Look at the date of the metric: the figures are from that day.',
      ],
    },
    {
      heading: 'Where the Figures Come From',
      content:
        'AWS measures each bucket once a day. The estimate multiplies that with the list prices of the Region, without free tier or discounts.',
      tips: [
        'A new bucket has no figures in its first day or two.',
        'Old versions count, too. If the sum is larger than your files, look there first.',
      ],
    },
  ],
  relatedPages: ['viewing-buckets', 'storage-class'],
};

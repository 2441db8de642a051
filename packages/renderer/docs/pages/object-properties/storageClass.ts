/*
 * Supplies the help text on storage classes: how to choose one, how to see what a bucket holds,
 * and how to move files in bulk. It ends by pointing to lifecycle rules for files still to come,
 * which is why that page comes first among the related ones.
 */
import type { DocsPageText } from '../../docsPage.ts';

/**
 * Several limits stand side by side and must not be mixed up. The analysis covers the first 10,000
 * files at a request per 1,000, so 10 requests; a transition run takes up to 100,000 files, each
 * with a copy request of its own, and leaves out those above 5 GB.
 */
export const storageClass: DocsPageText = {
  id: 'storage-class',
  title: 'Storage Class Management',
  sections: [
    {
      heading: 'Overview',
      content:
        'Each file has a class of its own. The cheaper the storage, the more expensive the reading, and the longer the least time that you pay for.',
    },
    {
      heading: 'Which Class',
      content:
        'Standard is for what is read often. Standard-IA is for what is read less than once a month. The Glacier classes are for what you hope never to need. Intelligent-Tiering finds out by itself.',
      tips: ['Standard-IA bills each file as 128 KB at least. Small files cost more there than in Standard.'],
    },
    {
      heading: 'Storage Class Analyzer',
      content:
        'Press the three dots beside the bucket, choose “Storage Class” and press “Run analysis”. You see how much lies in which class, for the first 10,000 files. That takes a request for every 1,000.',
    },
    {
      heading: 'Changing Storage Class',
      content:
        'The files of the bucket are copied onto themselves, and each copy is a request. One run takes up to 100,000 files, and none above 5 GB.',
      steps: [
        'Open the tab “Bulk Transition” in the same dialog.',
        'Choose the “Target Storage Class”.',
        'Read what it would cost, and how long it binds you.',
        'Press “Apply Transition”. You can close the dialog meanwhile.',
      ],
      tips: ['Moved files count as new: rules that go by age begin to count again.'],
    },
    {
      heading: 'From Now On',
      content:
        'For what is still to come, a lifecycle rule is better. It moves each file when it is old enough, at the same price and without you.',
    },
  ],
  relatedPages: ['lifecycle-rules', 'intelligent-tiering', 'object-metadata'],
};

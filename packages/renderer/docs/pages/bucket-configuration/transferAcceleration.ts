/*
 * Help text on a faster upload route for other programs, which the app switches on without using
 * it itself.
 */
import type { DocsPageText } from '../../docsPage.ts';

/**
 * Because the app sends nothing this way, the last tip matters: the accelerated address has to be
 * entered elsewhere before there is any gain. Dots are ruled out since the bucket name becomes
 * part of a host name.
 */
export const transferAcceleration: DocsPageText = {
  id: 'transfer-acceleration',
  title: 'Transfer Acceleration',
  sections: [
    {
      heading: 'Overview',
      content:
        'Corvane can switch it on, and does not use it itself. Other programs then send files to the nearest place of AWS, from where they travel on in its own network. That helps with large files and a bucket on another continent.',
    },
    {
      heading: 'Switching It On',
      content: 'The name of the bucket must have no dots.',
      steps: [
        'Choose “Advanced features” in the menu “More”.',
        'Open the tab “Acceleration”.',
        'Switch it on, and wait for up to 20 minutes.',
      ],
    },
    {
      heading: 'What It Costs',
      content: 'Each gigabyte has a surcharge where it was faster, and none where it was not.',
      tips: ['Copy the accelerated address there, and enter it in the programs that are to use it.'],
    },
  ],
  relatedPages: ['uploading'],
};

import type { DocsPageText } from '../../docsPage.ts';

export const transferAcceleration: DocsPageText = {
  id: 'transfer-acceleration',
  title: 'Transfer Acceleration',
  sections: [
    {
      heading: 'Overview',
      content:
        'Uploads from far away enter the network of AWS near you, and travel on in there. It helps with a bucket on another continent, and with large files.',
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
      tips: ['Only programs that use the accelerated address benefit. You can copy it there.'],
    },
  ],
  relatedPages: ['uploading'],
};

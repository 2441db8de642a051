/*
 * Static help page on copying a file from the web into a bucket by way of this computer.
 */
import type { DocsPageText } from '../../docsPage.ts';

/**
 * The data crosses the network twice, down and then up, so a file of 5 GB needs 5 GB of free disk
 * and moves 10 GB in all. The limits warn of viewer pages, whose small size gives them away.
 */
export const uploadFromUrl: DocsPageText = {
  id: 'upload-from-url',
  title: 'Uploading from a URL',
  sections: [
    {
      heading: 'When to Use It',
      content:
        'The file is on the web, and you do not want to save it first. Corvane fetches all of it to this computer, sends it to the bucket and removes it here. Until then it needs room on your disk.',
    },
    {
      heading: 'Doing It',
      content: 'The address may begin with http or https.',
      steps: [
        'Press “Upload” and choose “Directly from URL”.',
        'Paste the address, and correct the name under “Save as”.',
        'If the page wants a login, add its header under “Advanced — custom request headers”.',
        'Press “Start Upload”.',
      ],
    },
    {
      heading: 'Limits',
      content:
        "Pages that open a viewer instead of the file give you the viewer's page. You notice that by the size in “Transfers”.",
    },
  ],
  relatedPages: ['uploading', 'transfers-panel'],
};

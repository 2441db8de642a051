import type { DocsPageText } from '../../docsPage.ts';

export const uploadFromUrl: DocsPageText = {
  id: 'upload-from-url',
  title: 'Uploading from a URL',
  sections: [
    {
      heading: 'When to Use It',
      content:
        'The file is on the web, and you do not want to save it first. It goes through this computer into the bucket, but needs no room for the whole of it.',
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
        "Pages that open a viewer instead of the file give you the viewer's page. A look at the size in “Transfers” tells.",
    },
  ],
  relatedPages: ['uploading', 'transfers-panel'],
};

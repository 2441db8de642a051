import type { DocsPageText } from '../../docsPage.ts';

export const presignedUrls: DocsPageText = {
  id: 'presigned-urls',
  title: 'Sharing by Link',
  sections: [
    {
      heading: 'Generating a URL',
      content: 'The link lets anyone download this one file, without an account, until it expires.',
      steps: [
        'Open the Inspector, click a file and press the chain, “Share link”.',
        'Type how long it is to work, in minutes.',
        'Note for whom it is, for your own list.',
        'Press “Generate URL”, copy the link and send it.',
      ],
    },
    {
      heading: 'What to Know',
      content: 'The link is like a key: whoever gets it can use it, and pass it on.',
      tips: [
        'Seven days is the longest that S3 allows. A link ends earlier when the session that signed it does, which for Identity Center is a matter of hours.',
        'A single link cannot be taken back. To stop it, delete or rename the file, or deactivate the access key.',
        '“403” on an old link mostly means that it has expired.',
      ],
    },
  ],
  relatedPages: ['secure-sharing-upload-requests', 'public-access-block'],
};

/*
 * Static help page on sharing one file through a link that expires.
 */
import type { DocsPageText } from '../../docsPage.ts';

/**
 * The duration is typed in minutes while the limit is told in days: seven days are 7 × 24 × 60 =
 * 10,080 minutes. The shorter of two lifetimes counts, so a link signed for a day by a session
 * that ends in two hours works for two hours.
 */
export const presignedUrls: DocsPageText = {
  id: 'presigned-urls',
  title: 'Sharing by Link',
  sections: [
    {
      heading: 'Generating a URL',
      content:
        'To share a file, send a link to it. Whoever has the link can download this one file, without an account, until the link expires.',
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
        'A single link cannot be taken back. To stop it, delete the file, give it another name, or deactivate the access key.',
        '“403” on an old link mostly means that it has expired.',
      ],
    },
  ],
  relatedPages: ['secure-sharing-upload-requests', 'public-access-block'],
};

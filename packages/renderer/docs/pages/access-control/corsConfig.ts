/*
 * Helps when a web page in a browser may not load files from the bucket. It separates CORS from
 * access rights, gives the steps, and ends with causes that remain after the rules are right.
 */
import type { DocsPageText } from '../../docsPage.ts';

/**
 * The step on AllowedOrigins insists on no slash at the end because browsers send an origin as
 * scheme, host and port only. An entry with a slash would never match.
 */
export const corsConfig: DocsPageText = {
  id: 'cors-config',
  title: 'CORS Configuration',
  sections: [
    {
      heading: 'When You Need It',
      content:
        "A page on one address loads files from your bucket, and the browser's console complains about CORS. Programs and downloads never need it. It opens nothing to the public: rights are still needed.",
    },
    {
      heading: 'Changing It',
      content: 'The rules are JSON. Below the field stands a short example to begin with.',
      steps: [
        'Press the three dots beside the bucket and choose “Access Control”.',
        'Open the tab “CORS”.',
        'Name the addresses of your pages under AllowedOrigins, with https:// and without a slash at the end.',
        'Name the methods that they use.',
        'Press “Save CORS”.',
      ],
    },
    {
      heading: 'When It Still Fails',
      content: 'Browsers remember the old answer for a while.',
      tips: [
        'Try it in a private window.',
        'CloudFront has to pass on the header Origin, or it keeps an answer without CORS.',
        'A missing file, too, looks like a CORS fault to the browser.',
      ],
    },
  ],
  relatedPages: ['bucket-policy', 'static-website'],
};

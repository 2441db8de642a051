/*
 * Help text for both directions of sharing: links that hand out a file, and pages where others
 * send files in.
 */
import type { DocsPageText } from '../../docsPage.ts';

/**
 * The tips mark limits that a reader could overrate. Removing a list entry leaves the link
 * working, and pausing a page does not reach saved copies of it. Size, folder and time are
 * enforced by S3, whereas the number of files is merely counted by the page.
 */
export const secureSharingUploadRequests: DocsPageText = {
  id: 'secure-sharing-upload-requests',
  title: 'Secure Sharing & Upload Requests',
  sections: [
    {
      heading: 'Sending Files',
      content:
        '“Share link” in the Inspector of a file makes a link that works for up to seven days. Corvane remembers for whom it was, and never the link itself.',
      tips: ['Forgetting an entry of that list does not stop the link.'],
    },
    {
      heading: 'Branded Upload Requests',
      content:
        'A “Drop Zone” is a page where others send you files without an account. Choose “Drop Zones” in the menu “More”. You can save the page and send it, or put it on the web.',
      tips: [
        'The folder, the size of a file and the end of the time are enforced by S3. How many files come is only counted by the page.',
        'Pausing deletes the page, not the copies that others have saved of it.',
      ],
    },
    {
      heading: 'Looking Through What Came',
      content:
        'Files of strangers can hold anything. Open none that you did not expect, and remove a zone when its time is over.',
    },
  ],
  relatedPages: ['cost-permission-preflight', 'creating-distribution', 'bucket-policy'],
};

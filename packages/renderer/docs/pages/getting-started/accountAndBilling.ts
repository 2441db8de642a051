/*
 * Supplies the help text on logging out and on what remains afterwards.
 */
import type { DocsPageText } from '../../docsPage.ts';

/**
 * The id speaks of account and billing, while the one section covers logging out. Logging out
 * drops the local keys without revoking them at AWS, which is why a link already handed out keeps
 * working until it expires.
 */
export const accountAndBilling: DocsPageText = {
  id: 'account-and-billing',
  title: 'Logging Out',
  sections: [
    {
      heading: 'Logging Out',
      content:
        'Open the menu behind your initials at the top right and choose “Log out”. A logout ends everything that works with your keys: transfers to a bucket are paused, drives are closed, and Corvane waits up to half a minute for what must not stay half done. The keys leave the memory. Saved profiles stay, so that you can come back with a click. At AWS nothing changes, and there is no account with the makers of Corvane that could end.',
      tips: [
        'To have a profile forgotten as well, close its tab first, or remove it in the menu of profiles. The files of the AWS CLI then lose it, too.',
        'An address of a file that you have given to somebody works until its time is over.',
      ],
    },
  ],
  relatedPages: ['support', 'legal-documents'],
};

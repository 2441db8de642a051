import type { DocsPageText } from '../../docsPage.ts';

export const accountAndBilling: DocsPageText = {
  id: 'account-and-billing',
  title: 'Logging Out',
  sections: [
    {
      heading: 'Logging Out',
      content:
        'Open the menu behind your initials at the top right and choose “Log out”. That ends everything that works with your keys: uploads are paused, drives are taken away, and Corvane waits up to half a minute for what must not stay half done. The keys leave the memory. Saved profiles stay, so that you can sign in again with a click. At AWS nothing changes, and there is no account with the makers of Corvane that could end.',
      tips: [
        'To be rid of a saved profile as well, delete it in the menu of profiles.',
        'Logging out does not take back a link that you have shared. It works until its time is over.',
      ],
    },
  ],
  relatedPages: ['support', 'legal-documents'],
};

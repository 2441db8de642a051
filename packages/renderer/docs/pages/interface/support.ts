/*
 * Static help page on getting help: how to write an email, what to attach, what a crash does and
 * what to try first. The text makes promises about privacy, so it has to change together with what
 * the diagnostics contain.
 */
import type { DocsPageText } from '../../docsPage.ts';

/**
 * The steps put the preview before the copying, which backs the sentence that all of it is seen
 * before it is sent. The tip names both what is removed and what can remain.
 */
export const support: DocsPageText = {
  id: 'support',
  title: 'Support & Feedback',
  sections: [
    {
      heading: 'Writing to Us',
      content:
        'Press your initials at the top right and choose “Contact support”. A click on the address there opens your email program. Say what you did, what you expected and what came.',
    },
    {
      heading: 'Diagnostics',
      content: 'A text that tells us what we would ask for. You see all of it before you send it.',
      steps: [
        'Open “Contact support”.',
        'Press “Preview diagnostics”.',
        'Press “Copy diagnostics”, and paste it into your email.',
      ],
      tips: ['Keys, account numbers and paths are taken out. Names of buckets and files can be in it.'],
    },
    {
      heading: 'After a Crash',
      content:
        'The window says what has gone wrong, and offers an email with it. “Try Again” is enough most of the time. Uploads and downloads run outside the window and are not touched.',
      tips: ['If it happens again at the same place, that place is what we need to know.'],
    },
    {
      heading: 'Before You Write',
      content: 'Signing in fails? Open the Auth Doctor first. It finds most causes within seconds.',
    },
  ],
  relatedPages: ['auto-updates', 'auth-doctor'],
};

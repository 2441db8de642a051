/*
 * Static help text that tells where the legal texts are found in the app and which to read first.
 */
import type { DocsPageText } from '../../docsPage.ts';

/**
 * The content counts three texts and names them, so adding or dropping one means correcting both
 * the number and the list.
 */
export const legalDocuments: DocsPageText = {
  id: 'legal-documents',
  title: 'Legal Documents',
  sections: [
    {
      heading: 'What Is There',
      content:
        'Three texts: the terms, what happens to your data, and the license. They came with this version of Corvane, so you can read them without a network.',
    },
    {
      heading: 'Reading Them',
      content:
        'Open the menu behind your initials at the top right and choose “Legal”, then pick a text on the left. Addresses in a text open in your browser.',
      tips: ['The privacy policy has tables of what leaves this computer, and to whom. Read that one first.'],
    },
  ],
  relatedPages: ['account-and-billing'],
};

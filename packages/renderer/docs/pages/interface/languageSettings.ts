/*
 * Static help page on choosing a language and on how far the translation goes.
 */
import type { DocsPageText } from '../../docsPage.ts';

/**
 * The languages are written out in the sentence, so a new one has to be added by hand.
 */
export const languageSettings: DocsPageText = {
  id: 'language-settings',
  title: 'Language & Region',
  sections: [
    {
      heading: 'Choosing a Language',
      content:
        'Press the three dots in the top bar and choose “Language”. There are English, Hindi, Spanish and Japanese.',
    },
    {
      heading: 'What Is Translated',
      content:
        'The bars and menus that you see all the time. Most dialogs, and this documentation, are in English. Numbers and dates follow your computer.',
    },
  ],
  relatedPages: ['themes', 'keyboard-shortcuts'],
};

import type { DocsPageText } from '../../docsPage.ts';

export const languageSettings: DocsPageText = {
  id: 'language-settings',
  title: 'Language & Region',
  sections: [
    {
      heading: 'Choosing a Language',
      content:
        'Choose “Language” in the menu of the top bar. There are English, Hindi, Spanish and Japanese.',
    },
    {
      heading: 'What Is Translated',
      content:
        'The bars and menus that you see all the time. Most dialogs, and this documentation, are in English. Numbers and dates follow your computer.',
    },
  ],
  relatedPages: ['themes', 'keyboard-shortcuts'],
};

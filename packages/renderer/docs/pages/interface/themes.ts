/*
 * Static help page on the light and dark look and on following the system.
 */
import type { DocsPageText } from '../../docsPage.ts';

/**
 * Other pages link here through the id 'themes', as the pages on shortcuts and on language do, so
 * renaming it means editing their relatedPages too.
 */
export const themes: DocsPageText = {
  id: 'themes',
  title: 'Dark Mode / Light Mode',
  sections: [
    {
      heading: 'What There Is',
      content:
        'A light and a dark look. Colours with a meaning, such as red for danger, mean the same in both.',
    },
    {
      heading: 'Changing Theme',
      content: 'It changes at once.',
      steps: ['Press the three dots in the top bar.', 'Choose “Light”, “Dark” or “System” under “Theme”.'],
    },
    {
      heading: 'System Detection',
      content:
        '“System” follows your computer, also when that changes at sunset. Corvane keeps your choice on this computer.',
    },
  ],
  relatedPages: ['keyboard-shortcuts'],
};

/*
 * Holds the help text on links that open the program at a given bucket and folder, as one plain
 * object without logic.
 */
import type { DocsPageText } from '../../docsPage.ts';

/**
 * The text promises that a link carries names and no key, so whatever is added to the links has to
 * be checked against the second section.
 */
export const deepLinks: DocsPageText = {
  id: 'deep-links',
  title: 'Deep Links',
  sections: [
    {
      heading: 'What They Are',
      content:
        'A link that opens Corvane at a bucket and folder. Send it to a colleague in place of a description. Choose “Deep Links” in the menu “More”, and press “Copy deep link”.',
    },
    {
      heading: 'What Is in Them',
      content:
        'The names of the bucket, the folder, the Region and the profile, and no key. Who may not read the folder cannot read it by the link either.',
      tips: ['If your colleague calls the profile differently, the link says that it is missing.'],
    },
  ],
  relatedPages: ['team-access-hub', 'powerhouse-speed'],
};

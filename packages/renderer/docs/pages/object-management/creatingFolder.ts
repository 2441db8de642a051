/*
 * Static help page on making a folder and what it really is.
 */
import type { DocsPageText } from '../../docsPage.ts';

/**
 * S3 has no folders, so photos/ is stored as an empty object, and photos/a.jpg shows the folder
 * without it.
 */
export const creatingFolder: DocsPageText = {
  id: 'creating-folder',
  title: 'Creating a Folder',
  sections: [
    {
      heading: 'Making One',
      content:
        'Press “New folder” above the list. You rarely need to: uploading a file to a new path makes its folder, too.',
    },
    {
      heading: 'What It Is',
      content:
        'An object without content, whose name ends in a slash. It costs one request. Other programs may show it as an empty file.',
    },
  ],
  relatedPages: ['uploading', 'browsing-objects'],
};

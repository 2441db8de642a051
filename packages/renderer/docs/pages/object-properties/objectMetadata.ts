/*
 * Supplies the help text on editing an object's metadata: what metadata do, the five steps of the
 * edit, and its side effects. Quoted names in the steps stand for labels in the window.
 */
import type { DocsPageText } from '../../docsPage.ts';

/**
 * The warnings follow from S3 writing the file anew: a versioned bucket keeps the old copy and
 * bills it, and an archived file has to be restored before it can be rewritten.
 */
export const objectMetadata: DocsPageText = {
  id: 'object-metadata',
  title: 'Object Metadata Editor',
  sections: [
    {
      heading: 'Overview',
      content:
        'Metadata tell browsers and programs what a file is: its type, how long it may be cached, whether it is shown or saved. Most files never need a change.',
    },
    {
      heading: 'Changing It',
      content: 'S3 writes the file anew for that.',
      steps: [
        'Open the menu of a file and choose “Edit metadata”.',
        'Change the “Content-Type” if browsers download what they should show.',
        'Change the “Cache-Control” if visitors see old versions.',
        'Add keys of your own below.',
        'Press “Save Metadata”.',
      ],
    },
    {
      heading: 'What to Watch',
      content: 'In a bucket with versions, the old file stays and is billed.',
      tips: [
        'Archived files must be restored first.',
        'For many files at once, use “Metadata & lock” below the list of objects.',
      ],
    },
  ],
  relatedPages: ['object-tagging', 'storage-class'],
};

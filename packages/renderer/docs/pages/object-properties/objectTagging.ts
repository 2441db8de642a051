/*
 * Supplies the help text on object tags, set against metadata, which the neighbouring page covers;
 * the two pages name each other as related.
 */
import type { DocsPageText } from '../../docsPage.ts';

/**
 * The limit of ten and the price per 10,000 tags combine: 1,000 files with ten tags each already
 * make 10,000 billed tags.
 */
export const objectTagging: DocsPageText = {
  id: 'object-tagging',
  title: 'Object Tagging',
  sections: [
    {
      heading: 'Overview',
      content:
        'Up to ten tags on a file say what it belongs to. Unlike metadata they change without writing the file anew, and lifecycle rules and policies can go by them.',
    },
    {
      heading: 'Changing Tags',
      content: 'Tags are visible to all who may read them. Leave out names of customers.',
      steps: [
        'Open the menu of a file and choose “Edit tags”.',
        'Press “Add” for a new one, and type its key and value.',
        'Press “Save Tags”.',
      ],
    },
    {
      heading: 'Good to Know',
      content: 'AWS bills tags by the month, a little for every 10,000.',
      tips: ['A rule that deletes by tag acts on the new tags at its next run, within a day.'],
    },
  ],
  relatedPages: ['object-metadata', 'lifecycle-rules'],
};

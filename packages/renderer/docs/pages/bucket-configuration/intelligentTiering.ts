/*
 * Help text on letting S3 choose the tier by how often a file is read.
 */
import type { DocsPageText } from '../../docsPage.ts';

/**
 * The archive tiers have their own section because they are opt-in and slow to read, unlike the
 * first tiers. Two buttons are called “Add”: the third step opens the form and the fourth saves
 * it, hence the word “below”. A 100 KB file stays where it is, being under the 128 KB limit.
 */
export const intelligentTiering: DocsPageText = {
  id: 'intelligent-tiering',
  title: 'Intelligent Tiering',
  sections: [
    {
      heading: 'Overview',
      content:
        'S3 watches which files are read and moves the others to cheaper tiers, and back as soon as somebody reads them. Take it where you cannot tell in advance. Files must be in the class Intelligent-Tiering for that.',
    },
    {
      heading: 'Archive Tiers',
      content:
        'The first tiers answer at once. Two more are archives, which you have to allow: reading from there takes minutes to hours.',
      steps: [
        'Choose “Advanced features” in the menu “More”.',
        'Open the tab “Tiering”.',
        'Press “Add”, and name the configuration.',
        'Enter after how many days without a reader a file goes to each archive, and press “Add” below.',
      ],
    },
    {
      heading: 'What It Costs',
      content: 'A small monthly fee for each file that is watched.',
      tips: ['Files below 128 KB are not watched and never move.'],
    },
  ],
  relatedPages: ['lifecycle-rules', 'storage-class'],
};

/*
 * Help text on keeping old versions, following a bucket from switching it on, through restoring,
 * undeleting and comparing, to the cost and to suspending it.
 */
import type { DocsPageText } from '../../docsPage.ts';

/**
 * Two ways back are kept apart. Restoring copies an old version on top, so a file with three
 * versions has four afterwards and the previous state is still there. Undeleting removes the
 * delete marker, and the version beneath becomes current again without a copy. The cost example
 * follows from one write an hour: 24 versions a day are about 720 after 30 days, which is roughly
 * where a 30-day cleanup rule would hold the number. Suspending removes none of them, so the page
 * does not offer it as a way to save.
 */
export const bucketVersioning: DocsPageText = {
  id: 'bucket-versioning',
  title: 'Bucket Versioning',
  sections: [
    {
      heading: 'Overview',
      content:
        'With versioning, S3 keeps what is replaced or deleted. So a mistake can be taken back. Each old version is billed like any other file.',
    },
    {
      heading: 'Switching It On',
      content: 'It counts for what happens from then on. What was overwritten before stays lost.',
      steps: [
        'Choose “Settings” in the menu “More” of the object browser.',
        'Open the tab “Versioning”.',
        'Switch on “Bucket Versioning”.',
      ],
    },
    {
      heading: 'Working with Versions',
      content:
        '“View versions” in the menu of a file lists all of them. “Restore this version” copies an old one on top, so nothing is lost by trying. Deleting a version is for good.',
    },
    {
      heading: 'Undelete a File',
      content:
        'A lost file is often only hidden by a delete marker. Press “Remove delete marker” in the tab “Versioning”, and the file is back. Time Travel does the same for whole folders.',
    },
    {
      heading: 'Comparing Versions',
      content:
        'Choose “View versions” in the menu of a file, tick two and press “Compare”. You see how they differ in size and class. For texts, “Fetch and compare” downloads both and shows the changed lines.',
      tips: ['A delete marker has nothing to compare.'],
    },
    {
      heading: 'What It Costs',
      content:
        'A file that is written every hour leaves 24 versions a day. The list of files does not show that, the bill does.',
      tips: ['Add a lifecycle rule that removes old versions after 30 or 90 days.'],
    },
    {
      heading: 'Switching It Off',
      content:
        'That is not possible, only suspending it. Versions that exist stay, and new writes replace each other again. Suspending makes a bucket neither cheaper nor tidier by itself.',
    },
  ],
  relatedPages: ['lifecycle-rules', 'object-lock', 'deleting-objects'],
};

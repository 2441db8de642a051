/*
 * Supplies the help text on comparing two objects or two buckets.
 */
import type { DocsPageText } from '../../docsPage.ts';

/**
 * Loading comes before comparing for objects because their text is needed line by line; a bucket
 * comparison uses names and sizes. Two files called a.txt with 120 bytes each therefore count as
 * equal there, even if their content differs.
 */
export const s3Diff: DocsPageText = {
  id: 's3-diff',
  title: 'S3 Diff Tool',
  sections: [
    {
      heading: 'Overview',
      content: 'It shows how two texts or two buckets differ, before you copy or delete.',
    },
    {
      heading: 'Using the Diff Tool',
      content: 'The two may be in different buckets.',
      steps: [
        'Choose “Developer tools” in the menu “More”, and there “Diff Tool”.',
        'Choose “Object Diff” or “Bucket Diff”.',
        'Name both sides.',
        'Objects have to be loaded first: press “Load” on each. Then press “Compare”.',
      ],
    },
    {
      heading: 'What It Compares',
      content: 'Objects are compared line by line, buckets by names and sizes.',
      tips: [
        'Same name and size is no proof of the same content. Between a folder of this computer and a bucket, “Two-Pane Sync” can compare checksums.',
      ],
    },
  ],
  relatedPages: ['bucket-versioning', 'previewing'],
};

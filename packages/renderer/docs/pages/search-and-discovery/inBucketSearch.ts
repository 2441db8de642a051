/*
 * Supplies the help text on searching one bucket by any piece of a path. The steps tell the user
 * to look where the answer comes from before pressing Enter, because the last section explains
 * that the sources differ in price and freshness.
 */
import type { DocsPageText } from '../../docsPage.ts';

/**
 * The tips on sources run from cheapest to last resort: a local index younger than a day, then the
 * metadata table through Athena, then a listing. For 40,000 objects the listing means 40 requests,
 * while the index costs nothing.
 */
export const inBucketSearch: DocsPageText = {
  id: 'in-bucket-search',
  title: 'In-Bucket Search',
  sections: [
    {
      heading: 'What It Finds',
      content:
        "Any piece of a file's path, in upper or lower case, in the whole bucket and not only in the folder that you see. It does not look into files.",
    },
    {
      heading: 'Searching',
      content: 'It begins with the magnifying glass above the list of objects.',
      steps: [
        'Open a bucket.',
        'Press “Search in bucket”.',
        'Type a part of the name.',
        'Look at the line that says where the answer comes from.',
        'Press Enter, if that line asks you to.',
        'Click a result. Its folder opens, with a preview of the file.',
      ],
    },
    {
      heading: 'The Results',
      content: 'They are the first 50.',
      tips: [
        'Type more of the name if yours is not among them.',
        '“(scan limit reached)” means that S3 was not listed to its end. A local index has no such limit.',
      ],
    },
    {
      heading: 'Search Sources',
      content: 'Corvane takes the cheapest source that is fresh enough.',
      tips: [
        'A local index that is younger than a day answers at once, for nothing.',
        'The table of S3 Metadata is asked through Athena. You see the price first.',
        'Else the bucket is listed: one request for every 1,000 objects.',
        '“Search live instead” makes sure that you see files of the last minutes.',
      ],
    },
  ],
  relatedPages: ['global-search', 'cross-bucket-search', 'browsing-objects', 'local-inventory-index'],
};

/*
 * Help text on searching a whole bucket from a local copy of its file list, set against the billed
 * tables that AWS can keep.
 */
import type { DocsPageText } from '../../docsPage.ts';

/**
 * The first three sections are about the local index, which is only as fresh as its report: a file
 * uploaded this morning is absent if the report is from yesterday. The last two describe tables at
 * AWS, fresher but charged for as long as they exist. Keeping the two apart matters, because “cost
 * nothing” holds for local searches and not for those through Athena.
 */
export const localInventoryIndex: DocsPageText = {
  id: 'local-inventory-index',
  title: 'Local Inventory Index',
  sections: [
    {
      heading: 'Overview',
      content:
        'The list of a whole bucket, kept on this computer. Searches in it take a moment and cost nothing, also with millions of files. It is made of S3 Inventory reports, so the bucket needs those first.',
    },
    {
      heading: 'Making One',
      content: 'Choose “Settings” in the menu “More”, open the tab “Index” and press “Index latest report”.',
      tips: [
        'The index is as old as the report. Files of the last hours are not in it.',
        'It holds names, sizes and dates, and no contents.',
      ],
    },
    {
      heading: 'Searching It',
      content:
        '“Inventory index” in the menu “More” takes the same filters as the list of objects, such as size > 100MB, for the whole bucket and its old versions.',
    },
    {
      heading: 'Live S3 Metadata',
      content:
        'AWS can keep such a table itself, minutes after each change. It bills that for as long as the table exists, and Athena bills each search in it.',
    },
    {
      heading: 'Annotation Table',
      content:
        'With it, the notes on your objects can be searched in SQL. Switch it on below the other tables.',
      tips: ['Switch it off again when nobody asks: it costs each month.'],
    },
  ],
  relatedPages: ['inventory-config', 'object-filter', 'athena-workbench', 's3-annotations'],
};

/*
 * Help text on having S3 write regular lists of a bucket's files into another bucket.
 */
import type { DocsPageText } from '../../docsPage.ts';

/**
 * The format step leaves out ORC because the local index cannot read it, and localInventoryIndex
 * depends on these reports. Whoever wants that index has to allow for the wait before the first
 * one.
 */
export const inventoryConfig: DocsPageText = {
  id: 'inventory-config',
  title: 'S3 Inventory',
  sections: [
    {
      heading: 'Overview',
      content:
        'A list of all files of a bucket, written by S3 into another one every day or week. For millions of files it is far cheaper than listing them, and it feeds the local index.',
    },
    {
      heading: 'Setting It Up',
      content: 'The first report comes within two days.',
      steps: [
        'Choose “Settings” in the menu “More”, and open the tab “Inventory”.',
        'Press “Add Configuration”, and name it.',
        'Name the bucket that gets the reports.',
        'Choose CSV or Parquet, as ORC cannot be indexed, and press “Add Configuration” below.',
      ],
    },
  ],
  relatedPages: ['metrics-analytics'],
};

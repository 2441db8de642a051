/*
 * Describes large buckets, deep links, transfers and the command palette as one page of plain
 * data. The id is what other pages and the search test know it by, while the headings become the
 * names of its sections.
 */
import type { DocsPageText } from '../../docsPage.ts';

/**
 * The words “too slow” in the first section carry a test: that query must find this page first.
 * Search looks for the whole phrase, so “slow” and “too” apart from each other would not do, nor
 * may a page before this one contain it.
 */
export const powerhouseSpeed: DocsPageText = {
  id: 'powerhouse-speed',
  title: 'Speed, Deep Links & Transfers',
  sections: [
    {
      heading: 'Large-Bucket Performance',
      content: 'Is a large bucket too slow? S3 lists 1,000 names at a time. A local index answers at once.',
      tips: [
        'It needs S3 Inventory, and the first report takes up to two days.',
        'It is as old as its report. “Live S3” in the line below the list means that you see the bucket itself.',
        'Folders by year or by customer keep each list short.',
      ],
    },
    {
      heading: 'Corvane Deep Links',
      content: 'A link to the place that you are looking at.',
      steps: [
        'Open the folder in Browse.',
        'Open Operate and there “Speed”.',
        'Go to “Deep links”.',
        'Press “Copy deep link”.',
      ],
      tips: ['It gives no rights.', 'It opens only where Corvane is installed.'],
    },
    {
      heading: 'Transfer Engine',
      content:
        'Transfers go in several parts at once, and can take all of your line. “Speed limit” leaves room for others.',
      tips: [
        'The limit counts for each stream of an upload.',
        'It does not hold for ordinary downloads.',
        'Corvane itself does not use “Transfer Acceleration”. It can switch it on for other programs.',
      ],
    },
    {
      heading: 'Without the Mouse',
      content:
        'The command palette reaches every tool, bucket and recent file. Press Cmd+K or Ctrl+K, and type a part of the name.',
    },
  ],
  relatedPages: ['inventory-config', 'folder-sync-overview', 'multipart-management', 'keyboard-shortcuts'],
};

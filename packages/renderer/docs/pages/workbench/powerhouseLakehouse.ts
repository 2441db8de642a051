/*
 * Supplies the help text on working with tables: those that S3 looks after itself, and ordinary
 * folders turned into queryable tables. Later sections build on the first, as the time travel
 * steps begin with a table chosen there and end with the same query button.
 */
import type { DocsPageText } from '../../docsPage.ts';

/**
 * "Create table" appears twice in the folder steps, once to open the form and once below to finish
 * it, so the order of the steps tells them apart. Columns are read from the files in between, and
 * a first line with headings can make number columns come out as text. New files count at once
 * because the table reads the folder at query time.
 */
export const powerhouseLakehouse: DocsPageText = {
  id: 'powerhouse-lakehouse',
  title: 'Lakehouse: S3 Tables, Athena & Glue',
  sections: [
    {
      heading: 'Browse S3 Tables',
      content: 'S3 has buckets of their own for tables, and looks after these tables itself.',
      steps: [
        'Open Build and there “Lakehouse”.',
        'Choose a bucket under “Table bucket”.',
        'Choose the “Namespace”, then the “Table”.',
        'Press “Query the table” to look into it.',
        'Look under “Upkeep” whether its last runs have succeeded.',
      ],
      tips: [
        'None there? They belong to a Region. Switch to that one.',
        'Upkeep is billed. It keeps queries fast where much is written.',
      ],
    },
    {
      heading: 'Make an S3 Prefix Queryable',
      content: 'Files in a folder become a table, without being moved.',
      steps: [
        'Go to “Make a folder queryable”.',
        'Choose a database, or make one.',
        'Press “Create table”, and name the table and the folder.',
        'Press “Read the columns from the files”, and check what comes.',
        'Press “Create table” below.',
      ],
      tips: [
        'All files in the folder must have the same form.',
        'Half of the columns are texts? Look at the first line of the files.',
        'The table reads what is there when you ask. New files count at once.',
      ],
    },
    {
      heading: 'Iceberg Time Travel',
      content: 'Somebody has written nonsense into a table? Look at it as it was before.',
      steps: [
        'Choose the table above.',
        'Press “List its snapshots”.',
        'Press “Show” beside the last good one.',
        'Press “Query the table” above, and compare.',
      ],
    },
    {
      heading: 'Query Cost, Partition Health & Catalog Hygiene',
      content:
        'The queries that have read most come first, with what would make them cheaper. “Catalog hygiene” compares tables with their files, and finds those whose folder is empty or has other columns by now.',
    },
  ],
  relatedPages: ['s3-select', 'inventory-config', 'metrics-analytics'],
};

/*
 * Supplies the help text for querying files with Athena, from writing a query to the catalog, the
 * setup and past queries.
 */
import type { DocsPageText } from '../../docsPage.ts';

/**
 * The 10 MB minimum applies to each query: one that reads 2 MB is billed as 10. Naming columns
 * saves most with columnar formats, where the others can be skipped. A workgroup can enforce its
 * own result location, which is why the setup may have nothing to enter.
 */
export const athenaWorkbench: DocsPageText = {
  id: 'athena-workbench',
  title: 'Athena Workbench',
  sections: [
    {
      heading: 'Overview',
      content:
        'Athena asks many files at once, in SQL, without moving them. You pay for what a query reads, and for 10 MB at least.',
    },
    {
      heading: 'Query Editor',
      content:
        'Choose “Athena query” in the menu “More”. Type the query, press “Run query” and read in the review what it may cost. Results stay in a bucket of yours, where they are billed as files.',
      tips: [
        'Name the columns that you need instead of *, and a partition in WHERE. Athena then reads less.',
      ],
    },
    {
      heading: 'Glue Catalog',
      content:
        'Tables tell Athena how to read a folder. Find here which there are, and make one: Corvane looks at some files and proposes the columns.',
    },
    {
      heading: 'Setup',
      content:
        'Name the workgroup, and where results go. If the workgroup decides that, there is nothing to enter.',
    },
    {
      heading: 'Recent Queries',
      content:
        "They are those of the workgroup, so your colleagues' are among them. A click brings one back into the editor.",
    },
  ],
  relatedPages: ['s3-select', 'powerhouse-lakehouse', 'local-inventory-index'],
};

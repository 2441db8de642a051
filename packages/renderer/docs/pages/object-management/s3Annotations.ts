/*
 * Static help page on annotations: reading them, adding them and querying them with SQL.
 */
import type { DocsPageText } from '../../docsPage.ts';

/**
 * At the stated limits a single object can carry 1,000 × 1 MiB, a little under 1 GiB, billed at
 * the Standard rate even if the object itself is archived. The delay of about an hour concerns the
 * table for Athena, not the Inspector, so keep the two apart.
 */
export const s3Annotations: DocsPageText = {
  id: 's3-annotations',
  title: 'Object Annotations',
  sections: [
    {
      heading: 'Viewing Annotations',
      content:
        'Annotations are notes on an object: up to 1,000, each as long as 1 MiB. Unlike metadata, they change without writing the object anew. Select a file and look under “Annotations” in the Inspector.',
    },
    {
      heading: 'Adding One',
      content:
        'Press “Add annotation”, name it, choose its format and type or paste the content. It is billed like a file in S3 Standard, also where the object itself lies in a cheap archive.',
      tips: ['If the file is replaced, its annotations are gone with it.'],
    },
    {
      heading: 'Querying in Athena',
      content:
        'With the annotation table of S3 Metadata you can ask for all annotations of a bucket in SQL. Choose “Settings” in the menu “More”, open the tab “Index”, and switch it on under “Live S3 Metadata”. AWS needs about an hour before a new annotation shows up there. Athena bills what each query reads.',
    },
  ],
  relatedPages: ['local-inventory-index', 'athena-workbench'],
};

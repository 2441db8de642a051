/*
 * Supplies the help text on reading archived objects, from the request through the waiting time to
 * the temporary copy. The sections follow the order in which a user meets these steps, with the
 * bulk variant placed before the check on progress.
 */
import type { DocsPageText } from '../../docsPage.ts';

/**
 * The waiting times depend on two choices, the archive class and the speed, so a changed figure
 * must stay with its pair: Standard is 3 to 5 hours in Flexible Retrieval but 12 in Deep Archive.
 */
export const glacierRestore: DocsPageText = {
  id: 'glacier-restore',
  title: 'Restoring Archived Objects',
  sections: [
    {
      heading: 'Overview',
      content:
        'Files in Glacier Flexible Retrieval and Deep Archive cannot be read before S3 has taken them out. You ask for it, wait, and get a copy for some days. The archived file stays where it is.',
    },
    {
      heading: 'Asking for One File',
      content:
        '“Restore from Glacier” in the menu of a file asks how fast and for how many days. “Glacier Restore” in the menu “More” lists the archived files of the folder.',
    },
    {
      heading: 'How Long It Takes',
      content:
        'Bulk is the cheapest and takes 5 to 12 hours, Standard 3 to 5 hours, Expedited minutes. In Deep Archive it is 48 hours for Bulk and 12 for Standard, and nothing is faster.',
    },
    {
      heading: 'Bulk Restore',
      content:
        'Tick the files and press “Restore” below the list. Each is a request and billed by its size, so add up the gigabytes first.',
      tips: ['Files that are being restored already are left alone.'],
    },
    {
      heading: 'Is It There Yet?',
      content: 'The preview and “Transfers” say so. Then download or copy the file, before its copy ends.',
    },
  ],
  relatedPages: ['storage-class', 'intelligent-tiering', 'bulk-object-actions'],
};

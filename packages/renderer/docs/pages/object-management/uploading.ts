/*
 * Supplies the help text on uploading as one literal object: ways to upload, what a folder brings
 * along, clashes with existing names, and how large files resume.
 */
import type { DocsPageText } from '../../docsPage.ts';

/**
 * The part is the unit in both the cost and the resume text. A file cut into 40 parts counts as 40
 * requests, and if 30 had arrived before a crash, the other 10 are sent.
 */
export const uploading: DocsPageText = {
  id: 'uploading',
  title: 'Uploading',
  sections: [
    {
      heading: 'Upload Methods',
      content:
        'Drop files on the list, or press “Upload”. They go into the folder that you see. Uploading costs only the requests: one for a small file, one for each part of a large one.',
    },
    {
      heading: 'Folder Uploads',
      content:
        'Choose “Folders from file system”, or drop the folder. Its subfolders come along, as parts of the names.',
      tips: ['Empty folders do not come along.', 'To keep a folder the same from now on, use Folder Sync.'],
    },
    {
      heading: 'Files That Are There Already',
      content:
        'Corvane asks once whether to replace or to skip them. In a bucket without versions, what is replaced is gone.',
    },
    {
      heading: 'Large Files',
      content:
        'They go in parts. After a lost network, a crash or a restart only the missing parts are sent. Each file is checked on arrival.',
    },
  ],
  relatedPages: ['upload-progress', 'transfers-panel', 'upload-from-url'],
};

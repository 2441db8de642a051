/*
 * Static help page on deleting one object or many, and on what can be brought back.
 */
import type { DocsPageText } from '../../docsPage.ts';

/**
 * The whole page turns on versioning: with it, a plain delete puts a marker over the object and
 * the older version remains; without it, the data is gone. That is also why deleting frees no room
 * in a versioned bucket until the old versions are removed, as the tip on lifecycle rules says.
 */
export const deletingObjects: DocsPageText = {
  id: 'deleting-objects',
  title: 'Deleting Objects',
  sections: [
    {
      heading: 'Single Object Deletion',
      content:
        'Point at a row, press the bin and read the question: it says whether there is a way back. In a bucket that keeps versions S3 only hides the file, and Time Travel brings it back. In all others it is gone at once, and nobody can undelete it.',
    },
    {
      heading: 'Batch Deletion',
      content:
        'Tick what is to go and press “Delete” below the list. For a folder, Corvane counts what is in it first. Deletion itself is free.',
      tips: [
        'If some objects could not be deleted, the message names the first one and the reason. The rest stays selected.',
        'To make room, delete old versions as well: a lifecycle rule does that.',
      ],
    },
    {
      heading: 'Taken Back Within Minutes',
      content:
        'Operate lists your changes of the last half hour under “Guardrails”. In a bucket with versions, “Undo” there takes back a deletion, and leaves alone what others have written since.',
    },
  ],
  relatedPages: ['bucket-versioning', 'bulk-object-actions', 'emptying-bucket'],
};

/*
 * Static help page on acting on many objects at once: selecting, packing, tagging and changing
 * metadata.
 */
import type { DocsPageText } from '../../docsPage.ts';

/**
 * Selection covers loaded rows, and the tips say so because a bulk action could otherwise be taken
 * for the whole folder. With the tags a=1 and b=2, merging b=3 gives a=1 and b=3, while replacing
 * leaves b=3 alone. The ZIP needs room twice: 10 GB of files that hardly compress take about 20
 * GB.
 */
export const bulkObjectActions: DocsPageText = {
  id: 'bulk-object-actions',
  title: 'Working with Many Objects',
  sections: [
    {
      heading: 'Selecting Objects',
      content:
        'Tick the boxes, or press Ctrl+A (Cmd+A on a Mac) for all that is loaded. Escape clears the selection. The buttons for what is selected stand below the list.',
      tips: [
        'Select all takes what is loaded, not what S3 has not listed yet.',
        'Objects that your filter hides stay selected, and the bar says how many.',
      ],
    },
    {
      heading: 'Download as ZIP',
      content:
        '“Download ZIP” packs files and whole folders into one archive, with their paths. You see how much it is before it starts. There must be room for the files and for the archive, so for many gigabytes take “Files in a folder” instead.',
    },
    {
      heading: 'Bulk Tagging',
      content:
        '“Tag” changes the tags of all selected objects at once. “Merge” keeps the other tags, “Set (replace)” does not. Look at the list of changes first: rules that delete or move objects by their tags go by the new ones from their next run on.',
    },
    {
      heading: 'Metadata & Lock',
      content:
        '“Metadata & lock” sets content types, cache times, a legal hold or a retention. S3 cannot change metadata in place. It writes each object anew, and a bucket with versions keeps the old one, and bills both.',
    },
  ],
  relatedPages: ['deleting-objects', 'downloading', 'glacier-restore'],
};

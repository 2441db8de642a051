/*
 * Static help page on looking at files in the window, changing short texts and lending a file to a
 * local tool.
 */
import type { DocsPageText } from '../../docsPage.ts';

/**
 * The backup copy is mentioned for buckets without versions because there a save replaces the old
 * text for good. The cost remark belongs in the first section: a preview reads the object as a
 * download does.
 */
export const previewing: DocsPageText = {
  id: 'previewing',
  title: 'Previewing Files',
  sections: [
    {
      heading: 'What Can Be Shown',
      content:
        'Pictures, video, sound, PDF, tables and texts open right in the window. All else offers a download. A preview is a download for AWS, too, and costs the same.',
    },
    {
      heading: 'Changing a Text',
      content:
        '“Edit text” in the preview is for a quick change in a text file. When you save, Corvane first looks whether somebody else has changed it. “Create a hidden backup copy before save” keeps the old text in buckets without versions.',
    },
    {
      heading: 'Local Object Proxy',
      content:
        'Some tools want an address and not a file. “Local object proxy” gives one that only works on this computer, for this one file, for some minutes. It never hands out your keys, and ends when you close the preview.',
    },
  ],
  relatedPages: ['downloading', 'edit-in-place'],
};

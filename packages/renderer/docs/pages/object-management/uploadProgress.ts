/*
 * Static help page on the sheet that follows uploads, and on stopping and resuming them.
 */
import type { DocsPageText } from '../../docsPage.ts';

/**
 * A paused multipart upload that has sent 600 MB of 1 GB is billed for those 600 MB, so pausing
 * for long is not free.
 */
export const uploadProgress: DocsPageText = {
  id: 'upload-progress',
  title: 'Upload Progress',
  sections: [
    {
      heading: 'The Upload List',
      content:
        'It opens with an upload and shows each file with its speed and the time left. “Minimize upload progress sheet” puts it away, and the uploads go on.',
    },
    {
      heading: 'Stopping and Going On',
      content:
        'A paused upload keeps the parts that have arrived. AWS bills those parts as storage until the upload ends or is thrown away.',
      tips: [
        '“Retry cancelled” sends again what you have stopped.',
        'If a file has changed on your disk meanwhile, it is sent from the start.',
      ],
    },
  ],
  relatedPages: ['transfers-panel', 'uploading'],
};

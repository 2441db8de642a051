/*
 * Help text on recording the requests made to a bucket.
 */
import type { DocsPageText } from '../../docsPage.ts';

/**
 * The log bucket must be a different one, since a log written into the bucket it describes is
 * itself a request that gets logged. The steps end with the write permission, because without it
 * S3 cannot deliver there.
 */
export const serverAccessLogging: DocsPageText = {
  id: 'server-access-logging',
  title: 'Server Access Logging',
  sections: [
    {
      heading: 'Overview',
      content:
        'S3 writes down who has asked for which file, and puts the lists into another bucket of the same Region. They come hours later, and now and then a line is missing. For evidence, use CloudTrail.',
    },
    {
      heading: 'Switching It On',
      content: 'The lists pile up, so give the other bucket a lifecycle rule.',
      steps: [
        'Choose “Advanced features” in the menu “More”, and open the tab “Logging”.',
        'Press “Enable”.',
        'Name the bucket for the logs, and a folder.',
        'Let Corvane add the permission that S3 needs there, and press “Save”.',
      ],
      tips: ['Never log into the same bucket: each log would cause the next one.'],
    },
  ],
  relatedPages: ['metrics-analytics'],
};

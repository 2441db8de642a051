/*
 * Supplies the help text on event pipelines: seeing who receives a bucket's events, trying a
 * function with a sent event, and starting from a template.
 */
import type { DocsPageText } from '../../docsPage.ts';

/**
 * The test sends an event without an upload, yet the function really runs, with its own rights.
 * One that makes smaller pictures would therefore write its output as usual, which is why the
 * object named must exist and should be one that can be spared.
 */
export const powerhousePipelines: DocsPageText = {
  id: 'powerhouse-pipelines',
  title: 'Event Pipelines',
  sections: [
    {
      heading: 'Pipeline Graph',
      content: 'Who hears when a file arrives in this bucket?',
      steps: [
        'Open the bucket in Browse.',
        'Open Build and there “Pipelines”.',
        'Follow the lines from the bucket to its receivers.',
        'Read below each of them for which files it is.',
      ],
    },
    {
      heading: 'Test-Fire an S3 Event',
      content: 'A function can be tried without uploading anything.',
      steps: [
        'Go to “Test-fire an S3 event”.',
        'Name the function.',
        'Type the name of an object that exists.',
        'Press “Send event”, and read the end of its log.',
      ],
      tips: [
        'The function does all that it does for a real file. Try it on one that you can spare.',
        'It runs with its own rights, not with yours.',
      ],
    },
    {
      heading: 'Pipeline Templates',
      content:
        'Three beginnings: smaller pictures, a check for viruses, tables from CSV files. “Open configured Lambda Builder” takes one along. What it does with a file is for you to write.',
    },
  ],
  relatedPages: ['event-notifications', 'lambda-builder', 'trigger-management', 'iac-export'],
};

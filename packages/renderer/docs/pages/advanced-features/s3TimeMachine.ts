/*
 * Help text on viewing a bucket as it was at an earlier moment, restoring that state, and trying
 * out whether a restore would work.
 */
import type { DocsPageText } from '../../docsPage.ts';

/**
 * What is described depends on versions that the bucket kept at the chosen moment. Restoring adds
 * copies on top instead of going back, so the present state stays as a version; the tip names the
 * exception, suspended versioning, and must stay with that section.
 */
export const s3TimeMachine: DocsPageText = {
  id: 's3-time-machine',
  title: 'S3 Time Machine & Recovery Drills',
  sections: [
    {
      heading: 'Seeing the Past',
      content:
        'A lost file, or a folder that a program has ruined? Choose “Time Travel” in the menu “More”, pick a moment, and press “Travel”. You see the files as they were, and can download single ones. The bucket must have kept versions then.',
    },
    {
      heading: 'Finding the Moment',
      content:
        '“Recent change windows” shows when much was changed or deleted. The moment right before that is the one you want.',
    },
    {
      heading: 'Bringing It Back',
      content:
        'Restoring copies old versions on top and hides what did not exist then. You see the whole plan before, and what is there now stays as a version.',
      tips: ['While versioning is suspended, a restore can replace for good. The plan says so.'],
    },
    {
      heading: 'Recovery Drills',
      content:
        'A backup that nobody has tried is none. “Run recovery drill” reads a few old versions, and tells whether they could be brought back. It changes nothing.',
    },
  ],
  relatedPages: ['bucket-versioning', 'crash-proof-transfers', 'cost-permission-preflight'],
};

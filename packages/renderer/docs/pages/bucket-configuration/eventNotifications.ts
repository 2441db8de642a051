/*
 * Help text on telling a function, queue or topic about changes in a bucket.
 */
import type { DocsPageText } from '../../docsPage.ts';

/**
 * The receiver's permission is named before the steps because S3 must be able to reach it when the
 * notification is saved. Delivery can repeat, so a receiver has to bear the same message twice.
 * The loop in the tip is avoided by a filter: with the prefix in/, a function writing to out/ does
 * not start itself.
 */
export const eventNotifications: DocsPageText = {
  id: 'event-notifications',
  title: 'Event Notifications',
  sections: [
    {
      heading: 'Overview',
      content:
        'S3 can tell others when a file arrives, changes or goes: a function, a queue or a topic. The message comes within seconds, mostly once, and now and then twice.',
    },
    {
      heading: 'Adding One',
      content: 'The receiver must exist, and must let S3 in.',
      steps: [
        'Choose “Settings” in the menu “More”, and open the tab “Notifications”.',
        'Press “Add Notification”.',
        'Choose the “Destination Type” and paste its ARN.',
        'Choose the events.',
        'Narrow it down with “Prefix Filter” and “Suffix Filter”, and press “Add Notification” below.',
      ],
    },
    {
      heading: 'What to Watch',
      content: 'AWS refuses two notifications for the same files and events.',
      tips: [
        'A function that writes into the folder that calls it calls itself, again and again. Let it write elsewhere.',
      ],
    },
  ],
  relatedPages: ['lambda-builder', 'trigger-management'],
};

/*
 * Static help page on the triggers of a bucket: which there are, what the indirect routes mean,
 * and how to edit or delete one.
 */
import type { DocsPageText } from '../../docsPage.ts';

/**
 * Overlap is judged by names: for the same event, the prefixes images/ and images/raw/ collide,
 * because images/raw/a.png fits both, whereas images/ and logs/ can stand side by side. “Delete
 * Trigger” appears twice in the last steps on purpose, first as the button in the row and then as
 * the confirmation.
 */
export const triggerManagement: DocsPageText = {
  id: 'trigger-management',
  title: 'Managing Lambda Triggers',
  sections: [
    {
      heading: 'Overview',
      content:
        'Choose “Lambda triggers” in the menu “More”. You see all that runs when files of this bucket change, also what was set up without Corvane.',
    },
    {
      heading: 'Event Routes',
      content:
        'S3 calls some functions itself. Others hear through a queue, a topic or a rule: these are listed below “Through SQS, SNS or EventBridge”, and are changed at AWS. “Function not found: orphaned trigger” means that S3 calls a function that was deleted. You can delete its trigger, too.',
    },
    {
      heading: 'Editing a Trigger',
      content:
        'S3 refuses two triggers for the same event whose files overlap. Give each its own prefix or suffix.',
      steps: [
        'Press the pencil, “Edit Trigger”.',
        'Choose the events.',
        'Enter the beginning or the end of the names that count.',
        'Press “Save Changes”.',
      ],
    },
    {
      heading: 'Deleting a Trigger',
      content: 'The function stays, but new files no longer start it.',
      steps: [
        'Press the bin, “Delete Trigger”.',
        'Look whether it is the right function.',
        'Press “Delete Trigger”.',
      ],
    },
  ],
  relatedPages: ['lambda-builder', 'event-notifications'],
};

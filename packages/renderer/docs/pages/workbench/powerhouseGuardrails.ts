/*
 * Supplies the help text on the safeguards of the program: read-only accounts, previews and undo,
 * the local audit log, and repeated scans. The first and third sections each mark where the
 * protection ends, since the lock and the log cover this program and not what others do at AWS.
 */
import type { DocsPageText } from '../../docsPage.ts';

/**
 * Three limits here have different meanings: a change permit ends after an hour at most, the undo
 * list reaches back 30 minutes, and the log keeps 10,000 entries. A file deleted 45 minutes ago is
 * thus no longer on the undo list, though its log entry can still be there.
 */
export const powerhouseGuardrails: DocsPageText = {
  id: 'powerhouse-guardrails',
  title: 'Guardrails, Audit & Scheduled Scans',
  sections: [
    {
      heading: 'Per-Profile Read-Only Mode',
      content: 'For accounts that you only want to look at.',
      steps: [
        'Open Operate and there “Guardrails”.',
        'Go to “Read-only accounts”.',
        'Switch the account to read-only.',
        'Try to delete something there: it is refused.',
        'Choose “Allow changes for…” when you do need one.',
      ],
      tips: [
        'It becomes read-only again by itself, after an hour at most.',
        'It holds for Corvane only. For everybody else, use policies.',
      ],
    },
    {
      heading: 'Dry-Run Diffs and Undo',
      content:
        'Time Travel, “Compare & Sync” and Folder Sync show what they would do before they do it. “Take back recent changes” lists what you have deleted, renamed or replaced within the last 30 minutes. In buckets with versions, “Undo” brings the old state back, and leaves alone what others have written since.',
    },
    {
      heading: 'Local Audit Log',
      content: 'What was changed, tried or refused with Corvane on this computer, also by assistants.',
      tips: [
        'The newest 10,000 entries are kept, and go nowhere.',
        '“Export…” saves what you see.',
        'What others do is in CloudTrail, not here.',
      ],
    },
    {
      heading: 'Scheduled Security Scans',
      content: 'They find what has become public since the last time.',
      steps: [
        'Open the bucket in Browse.',
        'Open Operate and there “Guardrails”.',
        'Press “Scan this bucket…” at its end.',
        'Open “Scheduled scans”, and switch on “Scan again by itself”.',
      ],
    },
  ],
  relatedPages: ['bucket-versioning', 'public-access-block', 'object-lock', 'powerhouse-overview'],
};

/*
 * Help text for the overview of an account's protection, with what to do about a red number and
 * what the overview cannot know.
 */
import type { DocsPageText } from '../../docsPage.ts';

/**
 * The last section limits the claim of the first: the figures rest on what the program itself has
 * seen, so a change made elsewhere since the last scan may not show in them.
 */
export const securityControlCenter: DocsPageText = {
  id: 'security-control-center',
  title: 'Security Control Center',
  sections: [
    {
      heading: 'What It Shows',
      content:
        'Three questions at a glance: can this account be changed from here, are its buckets scanned by schedule, and has anything become public since the last scan? Open Operate and there “Guardrails”.',
    },
    {
      heading: 'What to Do With It',
      content:
        'If a number is red, open “Security scan” in the menu “More” of the bucket. Close what is public by mistake first, and ask afterwards how it came about.',
    },
    {
      heading: 'What It Does Not Replace',
      content:
        'It knows only what Corvane itself has seen. Amazon GuardDuty, Macie and Security Hub watch all the time, and also what others do.',
    },
  ],
  relatedPages: ['safe-workflow-recipes', 'cost-permission-preflight', 's3-time-machine'],
};

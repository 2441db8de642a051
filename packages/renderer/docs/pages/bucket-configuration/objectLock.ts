/*
 * Help text on protecting file versions from deletion for a set time.
 */
import type { DocsPageText } from '../../docsPage.ts';

/**
 * The advice to begin with Governance and few days stands before the steps because a Compliance
 * period cannot be shortened: choosing 365 days by mistake means paying for the locked versions
 * all year. Versioning comes first since the lock applies to versions. A legal hold is separate
 * from both modes and has no date.
 */
export const objectLock: DocsPageText = {
  id: 'object-lock',
  title: 'Object Lock',
  sections: [
    {
      heading: 'Overview',
      content:
        'Nobody can delete or replace a locked version before its time, neither a virus nor an administrator. Some laws demand that. Once a bucket has Object Lock, it has it for good.',
    },
    {
      heading: 'Locking New Files by Themselves',
      content: 'The bucket needs versioning first. Begin with few days, and with Governance.',
      steps: [
        'Choose “Advanced features” in the menu “More”, and open the tab “Lock”.',
        'Press “Configure”.',
        'Choose the mode and how long, and press “Save”.',
        'Read the question, and press “Switch on Object Lock”.',
      ],
    },
    {
      heading: 'Governance, Compliance, Legal Hold',
      content:
        'With Governance, users with a special permission can still delete. With Compliance nobody can, not even the root user, and you pay for the storage until the end. A legal hold has no end and goes when you take it off.',
      tips: ['For single files, use “Metadata & lock” below the list of objects.'],
    },
  ],
  relatedPages: ['bucket-versioning'],
};

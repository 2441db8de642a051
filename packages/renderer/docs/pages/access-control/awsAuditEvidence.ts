/*
 * Holds the help text for a dialog that gathers AWS's own records about a bucket. It is pure data:
 * the sections explain what each source can and cannot answer, and none of them has steps.
 */
import type { DocsPageText } from '../../docsPage.ts';

/**
 * The text promises that the dialog changes nothing, so an action that writes would make the first
 * section untrue. The scanner and the page on denied access both point back here.
 */
export const awsAuditEvidence: DocsPageText = {
  id: 'aws-audit-evidence',
  title: 'AWS Audit Evidence',
  sections: [
    {
      heading: 'What It Is For',
      content:
        'Somebody asks who changed the bucket, or who outside can get in. AWS keeps records of both. This dialog asks for them, and changes nothing.',
    },
    {
      heading: 'CloudTrail Events',
      content:
        'Who changed settings of the bucket, when and from where. Who deleted, wrote or read a file is not in it, unless your account has a trail for data events.',
    },
    {
      heading: 'Access From Outside',
      content:
        'IAM Access Analyzer knows who beyond your account can reach the bucket. If no analyzer has been made in this Region, the tab says so. One for access from outside is free.',
    },
    {
      heading: 'Organization & Storage Lens',
      content: 'Which organization the account belongs to, and which reports there are on its storage.',
      tips: ['Each tab needs permissions of its own. What is missing is named.'],
    },
  ],
  relatedPages: ['security-scanner', 'permission-diagnostics', 'storage-lens'],
};

/*
 * Covers policies for people and programs, as opposed to the policy of a bucket. The generator
 * only writes text, so the steps end in the IAM console, where the policy is put to use.
 */
import type { DocsPageText } from '../../docsPage.ts';

/**
 * The slash at the end of the folder matters because S3 compares prefixes as plain text: photos
 * would also cover photos-old/a.jpg, while photos/ does not.
 */
export const iamPolicyGenerator: DocsPageText = {
  id: 'iam-policy-generator',
  title: 'IAM Policy Generator',
  sections: [
    {
      heading: 'What It Is For',
      content:
        'A bucket policy belongs to a bucket, an IAM policy to a person or a program. This tab writes the text for the second kind, for just this bucket. It changes nothing at AWS.',
    },
    {
      heading: 'Choosing the Least',
      content:
        'Start with the template that allows the least: “Upload Only Access” for a camera, “List Only” for an auditor. “Prefix (Folder) Access” keeps somebody to one folder.',
    },
    {
      heading: 'Making One',
      content: 'You need somebody who may change users in IAM, or those rights yourself.',
      steps: [
        'Press the three dots beside the bucket and choose “Access Control”.',
        'Open the tab “IAM Policy”.',
        'Choose a template.',
        'Type a folder under “Object prefix”, with its slash at the end.',
        'Copy the text.',
        'Paste it into a new policy in the IAM console, and give that to the user.',
      ],
    },
  ],
  relatedPages: ['bucket-policy', 'bucket-acl'],
};

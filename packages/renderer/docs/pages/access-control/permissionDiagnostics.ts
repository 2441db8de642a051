/*
 * Tells what the explanation of a refused request is based on and how far to believe it. It keeps
 * apart what AWS has stated and what is merely concluded.
 */
import type { DocsPageText } from '../../docsPage.ts';

/**
 * The tip on KMS is there because the key has permissions of its own: full rights to the file in
 * S3 do not suffice to read it.
 */
export const permissionDiagnostics: DocsPageText = {
  id: 'permission-diagnostics',
  title: 'Explaining Access Denied Errors',
  sections: [
    {
      heading: 'When to Use It',
      content: 'S3 says “403” or “AccessDenied”, and not why. Choose “Explain this denial” in the message.',
    },
    {
      heading: 'What It Looks At',
      content:
        "The text of the refusal, your own policies, the bucket's policy, and the public access settings. It only reads. What you may not read yourself it cannot judge, and says so.",
    },
    {
      heading: 'Reading the Result',
      content: 'The likeliest cause stands first, with what to do about it.',
      tips: [
        '“AWS-confirmed” means that AWS itself has named it. All else is a conclusion.',
        'A file encrypted with KMS needs rights to its key, too. That is the most common surprise.',
      ],
    },
  ],
  relatedPages: ['aws-audit-evidence', 'bucket-policy', 'iam-policy-generator'],
};

/*
 * Supplies the help text on the list of distributions, its states and the origin access controls.
 * It also explains how to reach the view without an open bucket, since distributions belong to the
 * account.
 */
import type { DocsPageText } from '../../docsPage.ts';

/**
 * An origin access control works when two things agree: the distribution's configuration carries
 * its ID, and the bucket policy admits the distribution. With one of them missing, a private
 * bucket still refuses CloudFront, so the manual route mentions both the ID and the policy
 * template.
 */
export const viewingDistributions: DocsPageText = {
  id: 'viewing-distributions',
  title: 'Viewing CloudFront Distributions',
  sections: [
    {
      heading: 'Overview',
      content:
        'CloudFront is the CDN of AWS: it keeps copies of your files near those who read them. Each distribution is an address with rules of its own. It belongs to the account, and to no Region.',
    },
    {
      heading: 'Opening the View',
      content: 'You need not have a bucket open.',
      steps: ['Open the command palette with Cmd+K or Ctrl+K.', 'Type “CloudFront” and press Enter.'],
    },
    {
      heading: 'Distribution List',
      content:
        'Each row has an address and a state. “Deployed” means that all places have the newest settings. Until then visitors may meet the old ones.',
      tips: ['“Refresh CloudFront distributions” asks again. It is free.'],
    },
    {
      heading: 'Origin Access Controls',
      content:
        'They let CloudFront into a private bucket, so that nobody needs to get in directly. A new distribution for a bucket gets one by itself, and is let in by the policy of the bucket. If you make one yourself, add the template “CloudFront Origin Access Control (OAC)” to that policy.',
      steps: [
        'Press “Origin Access Controls”.',
        'Type a name under “OAC name”.',
        "Press “Create OAC”, and enter its ID in the distribution's configuration.",
      ],
    },
  ],
  relatedPages: ['creating-distribution', 'managing-distributions'],
};

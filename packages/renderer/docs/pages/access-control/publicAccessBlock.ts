/*
 * Explains the four switches against public access as two pairs, one for ACLs and one for
 * policies. Within a pair, one stops new rules and the other disarms existing ones.
 */
import type { DocsPageText } from '../../docsPage.ts';

/**
 * S3 applies the stricter of the account's and the bucket's settings. With a switch on for the
 * account and off for the bucket, it is in force, so clearing it in the tab alone has no effect.
 */
export const publicAccessBlock: DocsPageText = {
  id: 'public-access-block',
  title: 'Public Access Block Settings',
  sections: [
    {
      heading: 'What They Are',
      content:
        'Four switches that overrule everything else. While all are on, no mistake in a policy or an ACL makes the bucket public. AWS switches them on in new buckets.',
    },
    {
      heading: 'The Four',
      content:
        'Two are about ACLs, two about policies. One of each pair refuses new public rules, the other makes existing ones harmless. So you can stop a leak first and tidy up later.',
    },
    {
      heading: 'Changing Them',
      content: 'Do it for a website, and for hardly anything else.',
      steps: [
        'Press the three dots beside the bucket and choose “Access Control”.',
        'Open the tab “Public Access”.',
        'Tick what is to be blocked, and clear the rest.',
        'Press “Save Changes”.',
      ],
      tips: [
        'For a public site, CloudFront can read the bucket while all four stay on.',
        "The account has the same four switches. If those are on, the bucket's do not matter.",
        'Links made with “Share link” work either way.',
      ],
    },
  ],
  relatedPages: ['bucket-acl', 'bucket-policy'],
};

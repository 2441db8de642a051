/*
 * Explains access control lists to somebody who probably should not use them. It therefore begins
 * by sending the reader to a bucket policy, and only then tells the kinds of ACL apart and gives
 * the steps.
 */
import type { DocsPageText } from '../../docsPage.ts';

/**
 * Words in curly quotes are labels on screen and have to change together with them. “Changing It”
 * is also a heading on the policy and CORS pages. That does no harm, since a link names the page
 * as well as the heading.
 */
export const bucketAcl: DocsPageText = {
  id: 'bucket-acl',
  title: 'Bucket ACL Management',
  sections: [
    {
      heading: 'When You Need One',
      content:
        'Hardly ever. Access control lists are the oldest way to share a bucket, and AWS has switched them off in all newer ones. Take a bucket policy, unless another service or an old partner insists on an ACL.',
    },
    {
      heading: 'Canned and Custom',
      content:
        '“Canned ACL” is a ready-made set, such as private. “Custom ACL” names each account and what it may do. If the tab says that ACLs are disabled, what is listed has no effect at all.',
    },
    {
      heading: 'Changing It',
      content: "The bucket's owner keeps the rights either way.",
      steps: [
        'Press the three dots beside the bucket and choose “Access Control”.',
        'Open the tab “ACL”.',
        'Choose “Canned ACL” or “Custom ACL”.',
        'Choose a set, or add each grant with “Add Grant”.',
        'Press “Save ACL”.',
        'If Corvane asks about broad access, read who would get in.',
      ],
      tips: [
        '“Authenticated Users” means everybody with any AWS account, not your colleagues.',
        'Block Public Access, if it is on, overrules public grants.',
        '“Enable ACLs” brings old grants back to life. Look at them first.',
      ],
    },
  ],
  relatedPages: ['bucket-policy', 'public-access-block'],
};

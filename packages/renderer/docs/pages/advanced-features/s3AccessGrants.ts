/*
 * Help text on granting a person, a group or a role access to one folder or file, in the order of
 * use: set up, grant, test, take back.
 */
import type { DocsPageText } from '../../docsPage.ts';

/**
 * The last section has to keep its warning that deleting a grant does not cut access at once. By
 * its figure, somebody who is working there when the grant goes may still get in 12 hours later.
 */
export const s3AccessGrants: DocsPageText = {
  id: 's3-access-grants',
  title: 'S3 Access Grants',
  sections: [
    {
      heading: 'What It Is For',
      content:
        'You give a person, a group or a role one folder or one file, without writing a policy. You find it in Operate.',
    },
    {
      heading: 'What It Needs',
      content:
        'Access Grants have to be set up for the account and the Region once, in the AWS console. There the buckets are registered, too. If that is missing, the panel says so.',
    },
    {
      heading: 'Giving Access',
      content:
        'Press “New grant”, name the place, choose what they may do, and say who gets it. A folder counts with all that is in it.',
    },
    {
      heading: 'Testing It',
      content: '“Test” asks AWS whether you yourself get in by that grant. It reads no file.',
    },
    {
      heading: 'Taking It Back',
      content:
        'Delete the grant. Who is working there keeps access for up to 12 hours. For an emergency, close the bucket with its policy as well.',
    },
  ],
  relatedPages: ['team-access-hub', 'cost-permission-preflight', 'security-control-center'],
};

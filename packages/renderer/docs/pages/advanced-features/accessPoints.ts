/*
 * Introduces access points as extra doors to one bucket, each with its own policy. It moves from
 * the purpose to the steps and then to how the two policies combine.
 */
import type { DocsPageText } from '../../docsPage.ts';

/**
 * “Create” appears twice in the steps: the first opens the form, the one “below” completes it. The
 * choice of network is mentioned before the steps since it is final.
 */
export const accessPoints: DocsPageText = {
  id: 'access-points',
  title: 'S3 Access Points',
  sections: [
    {
      heading: 'Overview',
      content:
        "One bucket, many users with different rights? An access point is a further door to the bucket, with an address and a policy of its own. It keeps the bucket's policy short.",
    },
    {
      heading: 'Making One',
      content: 'Whether it is open to the internet or to one network only cannot be changed later.',
      steps: [
        'Choose “Advanced features” in the menu “More”, and open the tab “Access Pts”.',
        'Press “Create”, and type a name.',
        'Type a “VPC ID (optional)” to let in that network only.',
        'Press “Create” below, and write its policy.',
      ],
    },
    {
      heading: 'How the Rights Add Up',
      content: 'The bucket must allow what the access point allows. Who is denied by either stays out.',
      tips: ['Deleting an access point shuts out at once all who come through it. The files stay.'],
    },
  ],
  relatedPages: ['bucket-policy', 'public-access-block'],
};

/*
 * Supplies the help text for working on an existing CloudFront distribution. It starts with the
 * everyday actions, invalidating and deleting, and goes on to configuration, diagnosis and
 * pricing. Together with the viewing and creating pages it forms a set in which each page links to
 * the other two.
 */
import type { DocsPageText } from '../../docsPage.ts';

export const managingDistributions: DocsPageText = {
  id: 'managing-distributions',
  title: 'Managing CloudFront Distributions',
  sections: [
    {
      heading: 'Overview',
      content:
        '“Manage” beside a distribution has all that can be done with it. Each change takes some minutes to reach every place.',
    },
    {
      heading: 'Cache Invalidation',
      content: 'Visitors still see the old file? Tell CloudFront to drop its copies.',
      steps: [
        'Press “Manage” and choose “Create Invalidation”.',
        'Type the paths, one on each line. /* means all.',
        'Press “Invalidate”.',
      ],
      tips: [
        'The first 1,000 paths of a month are free. A path with * counts as one.',
        'For files that change often, new names are better than invalidations.',
      ],
    },
    {
      heading: 'Available Actions',
      content: 'A distribution has to be disabled before it can be deleted.',
      steps: [
        'Press “Manage” and choose “Disable”.',
        'Wait until it is “Deployed” again.',
        'Press “Manage”, choose “Delete”, and press “Delete distribution”.',
      ],
      tips: ['Point your domain elsewhere first, or visitors meet an error.'],
    },
    {
      heading: 'Configuration & History',
      content:
        '“Configuration & history” shows the whole configuration as AWS has it, to be changed as text, and the latest invalidations. If somebody else saves meanwhile, yours is refused, and theirs stays.',
      tips: ['Copy the text to a file before a larger change. It is your way back.'],
    },
    {
      heading: 'Specialist Controls',
      content:
        'Firewalls, cache policies, headers, real-time logs and staged changes stand below the configuration. You choose among what the account has, or make new ones, and review each change before it is made.',
    },
    {
      heading: 'S3 Site Doctor',
      content:
        'Visitors see “403”, or a folder instead of its page? The doctor reads the distribution and the bucket, says why, and shows each repair before it is made.',
    },
    {
      heading: 'Flat-Rate Plan Advisor',
      content: 'It compares your last 30 days with the plans that have a fixed price. It changes nothing.',
      tips: ['One busy day counts little, a busy month a lot. Look again after the season.'],
    },
    {
      heading: 'Public Addresses of Files',
      content: 'The Inspector shows under which addresses a file can be reached through CloudFront.',
    },
  ],
  relatedPages: ['viewing-distributions', 'creating-distribution', 'split-pane-inspector'],
};

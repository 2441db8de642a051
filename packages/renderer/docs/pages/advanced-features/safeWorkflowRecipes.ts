/*
 * Help text on checklists for rare jobs, whose steps open the tools but change nothing by
 * themselves.
 */
import type { DocsPageText } from '../../docsPage.ts';

/**
 * The names of the four recipes are repeated here by hand, so a renamed or added recipe needs an
 * edit. Ticks are described as a memory aid and as kept per bucket: ticking a step for one bucket
 * leaves it open for another.
 */
export const safeWorkflowRecipes: DocsPageText = {
  id: 'safe-workflow-recipes',
  title: 'Safe Workflow Recipes',
  sections: [
    {
      heading: 'What They Are',
      content:
        'Lists of steps for jobs that you do once a year. Each step opens the right tool. Nothing is changed unless you do it there. Open Operate and there “Recipes”.',
    },
    {
      heading: 'Included Recipes',
      content:
        '“Make a bucket recoverable”, “Lower storage cost”, “Receive files from others” and “Publish a private site”.',
      tips: ['Ticking a step only helps you to remember. It checks nothing.'],
    },
    {
      heading: 'Steps That Need a Bucket',
      content: 'Open the bucket in Browse first. The ticks belong to that bucket, so each has its own list.',
    },
  ],
  relatedPages: [
    's3-time-machine',
    'cost-autopilot',
    'secure-sharing-upload-requests',
    'cost-permission-preflight',
  ],
};

/*
 * Static help page on the reduced view of the app: how to choose use cases, what each choice
 * shows, and how to get back to everything. The sections run from the idea through the choice to
 * the ways out of it, so a reader who misses a tool finds the answer near the end.
 */
import type { DocsPageText } from '../../docsPage.ts';

/**
 * The curly-quoted use cases are copies of labels in the interface, not references to them, so a
 * renamed choice leaves this text behind until it is edited. The difference to keep when rewording
 * is that the mode hides tools and does not disable them: the palette section relies on it.
 */
export const essentialsMode: DocsPageText = {
  id: 'essentials-mode',
  title: 'Essentials Mode & What You Use S3 For',
  sections: [
    {
      heading: 'Overview',
      content:
        'Corvane can do more than most people need. Essentials shows what belongs to your uses and leaves out the rest, even whole workspaces such as Operate and Build. Nothing is switched off by it.',
    },
    {
      heading: 'Choosing Your Use Cases',
      content: 'You are asked at the first start, and can change your mind at any time.',
      steps: [
        'Press the three dots in the top bar and choose “What I use S3 for”.',
        'Tick what fits.',
        'Press “Use Essentials”.',
      ],
    },
    {
      heading: 'What Each One Shows',
      content:
        '“Files & sharing” has links, drop zones, transfers and drives. “Websites & CDN” has CloudFront and publishing. “Data & analytics” has queries and tables, “AI & vectors” vectors and knowledge bases. “Automation” has functions, code and the AWS CLI, and “Security & admin” all settings of buckets.',
    },
    {
      heading: 'Showing Everything',
      content:
        'Press the three dots in the top bar and choose “Show everything”. The same button stands on Home.',
    },
    {
      heading: 'Reaching What Is Hidden',
      content: 'The command palette finds everything, and opens it.',
      tips: ['Open a hidden tool from Home, and a message offers to show its kind from now on.'],
    },
    {
      heading: 'After an Update',
      content: 'Who has used Corvane before there was this choice sees everything, and is not asked.',
    },
  ],
  relatedPages: ['command-palette', 'workspace-modes', 'keyboard-shortcuts'],
};

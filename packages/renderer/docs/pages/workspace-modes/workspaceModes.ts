/*
 * Describes the four workspaces and how to change between them, as one page of plain data. Each
 * section gives its content first, and steps or tips only where there are some. The optional lists
 * may be left out, since search takes a missing one as empty.
 */
import type { DocsPageText } from '../../docsPage.ts';

/**
 * Section names are unique within the page by their slugs: “One Place, Four Views” becomes
 * one-place-four-views. A second heading that differs only in capitals or punctuation would give
 * the same slug and fail the registry test.
 */
export const workspaceModes: DocsPageText = {
  id: 'workspace-modes',
  title: 'Home, Browse, Operate & Build',
  sections: [
    {
      heading: 'One Place, Four Views',
      content:
        'The account, the Region and the bucket stay the same when you change between them. So does what runs in the background.',
    },
    {
      heading: 'Home',
      content: 'It begins with where you were, and has a directory of everything that Corvane can do.',
      tips: [
        'Type into “Search all capabilities” what you want to do.',
        'What Essentials hides can be found here, too.',
      ],
    },
    {
      heading: 'Browse',
      content: 'Your buckets and files. Most tools for one of them begin here.',
    },
    {
      heading: 'Operate',
      content: 'Safety, costs and what runs by itself.',
    },
    {
      heading: 'Build',
      content: 'Tables, web sites, answers and pipelines made of your files.',
    },
    {
      heading: 'Changing Between Them',
      content:
        'Is one missing? Essentials hides it: press the three dots in the top bar and choose “Show everything”.',
      steps: [
        'Look above the list of buckets.',
        'Press the workspace that you want.',
        'Open another bucket there if you need to.',
        'Press “Browse” to be back at the same folder.',
      ],
    },
    {
      heading: 'By Keyboard',
      content: 'Cmd+K or Ctrl+K, then the name of a workspace, a tab or a panel.',
    },
  ],
  relatedPages: ['powerhouse-overview', 'multi-account', 'keyboard-shortcuts', 'essentials-mode'],
};

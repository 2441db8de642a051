/*
 * Supplies the introduction to the Build and Operate workspaces: what each is for, how to reach a
 * tool, which permissions it needs, and what happens before a change. The pages on single tools
 * use the same pattern of opening a workspace and then a tab.
 */
import type { DocsPageText } from '../../docsPage.ts';

/**
 * The steps put the bucket first because both workspaces take over the account, Region and bucket
 * chosen in Browse. Rights are a separate matter: a user who can read a bucket may still be
 * refused a query on it, and the message then names the permission to ask for.
 */
export const powerhouseOverview: DocsPageText = {
  id: 'powerhouse-overview',
  title: 'Powerhouse Workbench Overview',
  sections: [
    {
      heading: 'Two Workspaces',
      content:
        'Build makes something of your files: tables, web sites, answers, pipelines. Operate keeps them safe and cheap. Both work with the account, the Region and the bucket that you have chosen in Browse.',
    },
    {
      heading: 'Opening a Tool',
      content:
        'The switch between workspaces stands above the list of buckets. If “Build” or “Operate” is not there, Essentials hides it: choose “Show everything” under the three dots in the top bar.',
      steps: [
        'Open a bucket in Browse, if the tool is for one.',
        'Choose “Build” or “Operate”.',
        'Choose a tab.',
        'Scroll to the panel that you need.',
      ],
      tips: ['The command palette leads straight to a panel.', 'What needs AWS says so on other servers.'],
    },
    {
      heading: 'Permissions at AWS',
      content:
        'Each tool uses a service of its own, and that needs permissions of its own. Being allowed to read a bucket is not enough for queries, vectors or functions.',
      tips: [
        'A message about a refusal names the permission.',
        'Pass that name on to whoever runs the account.',
        '“Explain this denial” helps when the permission seems to be there.',
      ],
    },
    {
      heading: 'Before Something Changes',
      content:
        'What costs money or changes something is shown before, and confirmed by you. An account can be made read-only, and then all of this is refused. What was done stands in the audit log.',
    },
  ],
  relatedPages: ['powerhouse-guardrails', 'multi-account', 'keyboard-shortcuts'],
};

/*
 * Supplies the help text for the review shown before an action that AWS bills. It covers what the
 * review displays, where its figures come from, when it appears, and why the final bill can be
 * different.
 */
import type { DocsPageText } from '../../docsPage.ts';

/**
 * Prices come with the program, so the figures are as old as the installed copy. With the free
 * tier left out, an estimate can be higher than the bill; with follow-up effects left out, it can
 * be lower. In the section on the bill, steps holds questions to ask oneself and not a procedure,
 * so their order carries no meaning.
 */
export const costPermissionPreflight: DocsPageText = {
  id: 'cost-permission-preflight',
  title: 'Review AWS Cost & Permissions Before Running',
  sections: [
    {
      heading: 'What You See',
      content:
        'Before something that AWS bills, Corvane shows what it would cost, which permissions it needs, and on what it works. Nothing is sent before you agree.',
      tips: [
        '“Cancel” costs nothing.',
        'If the permissions are more than you have, ask for them first. A half-done job is worse.',
      ],
    },
    {
      heading: 'Where the Figures Come From',
      content: 'From the list prices of the Region that came with Corvane, and from how much there is to do.',
      tips: [
        'Taxes, discounts and the free tier are not in them.',
        '“Usage-dependent” means that nobody can know before.',
      ],
    },
    {
      heading: 'When It Appears',
      content:
        'For uploads and downloads, copies, archives, queries, scans, jobs, new distributions and functions, and whatever else is more than an ordinary request.',
    },
    {
      heading: 'Why the Bill Can Differ',
      content: 'The estimate is for the action alone. Look at what it sets off:',
      steps: [
        'Does a function run for each new file?',
        'Is the bucket replicated elsewhere?',
        'Does it keep versions?',
        'Is it encrypted with a key that bills each use?',
        'Are files moved out of a class before their time?',
      ],
    },
    {
      heading: 'Why Not for Everything',
      content:
        'Listing a folder or opening a small file costs far less than a cent. A question for each would only teach you to click it away.',
    },
  ],
  relatedPages: ['bucket-cost', 'powerhouse-guardrails', 'workspace-modes', 'measured-benchmarks'],
};

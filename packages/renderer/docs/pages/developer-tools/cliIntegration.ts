/*
 * Supplies the help text for the built-in AWS CLI terminal, covering ready-made templates, free
 * commands and the history.
 */
import type { DocsPageText } from '../../docsPage.ts';

/**
 * Both ways of working meet in the command preview: a template fills it in, a custom command is
 * typed there, and either is reviewed before it runs. The --dryrun tip speaks of copies and
 * deletions because the option belongs to the aws s3 commands such as cp, sync and rm.
 */
export const cliIntegration: DocsPageText = {
  id: 'cli-integration',
  title: 'AWS CLI Integration',
  sections: [
    {
      heading: 'Overview',
      content:
        'A terminal for the commands of AWS, signed in as the profile that you are in. Press the three dots in the top bar and choose “AWS CLI”. It needs the AWS CLI, version 2.32 or newer.',
    },
    {
      heading: 'Templates',
      content: 'You need not know the commands.',
      steps: [
        'Choose an “Operation Template”.',
        'Fill in the fields. The command under “Command Preview” changes with them.',
        'Press “Run Command”, and go through the review.',
      ],
      tips: ['“Copy Command” takes it along to your own terminal.'],
    },
    {
      heading: 'Commands of Your Own',
      content:
        'Choose “Custom Command”, and type under “Command Preview”. Corvane says what each command would do, and runs none before you agree. Only aws commands run here, and no others of your system.',
      tips: ['Add --dryrun to copies and deletions, and see what they would do.'],
    },
    {
      heading: 'History',
      content:
        'What you have run stands under “Terminal Output”, with what it has printed. “Clear History” forgets it.',
    },
  ],
  relatedPages: ['code-generation', 'code-execution'],
};

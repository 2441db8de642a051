/*
 * Holds the page on missing things, error names and half-finished work as plain data, from general
 * checks to the steps that help most often. Its order of sections is the order in which they are
 * written here.
 */
import type { DocsPageText } from '../../docsPage.ts';

/**
 * The text contains “403”, yet the search test wants auth-doctor first for that query. Results
 * keep the order of the registry, so that page has to come before this one. ValidationException
 * stands without curly quotes and is therefore not looked for in the sources.
 */
export const powerhouseTroubleshooting: DocsPageText = {
  id: 'powerhouse-troubleshooting',
  title: 'Powerhouse Troubleshooting',
  sections: [
    {
      heading: 'Something Is Missing',
      content:
        'Look at the Region first: tables, vectors, functions and queries belong to one. Then look at the account, by the name at the top right. A list with a refusal beside it need not be empty: you may only not see what is in it.',
    },
    {
      heading: 'What the Errors Mean',
      content:
        '“AccessDenied” and “403”: a permission is missing. “ExpiredToken”: sign in again. “SlowDown”: AWS wants you to wait, and Corvane tries again by itself. ValidationException: a field has something in it that AWS does not take, and the text says which.',
    },
    {
      heading: 'Half Done',
      content:
        'Some tools make several things at AWS, one after the other. If one of them fails, the message names what is there already. Pressing the same button again goes on from there, or tells you what to remove.',
    },
    {
      heading: 'What Helps Most Often',
      content: 'In this order:',
      steps: [
        'Refresh the panel.',
        'Check the account and the Region.',
        'Run the Auth Doctor.',
        'Sign in again.',
        'Write to us, with the diagnostics.',
      ],
    },
  ],
  relatedPages: ['powerhouse-overview', 'support', 'multi-account'],
};

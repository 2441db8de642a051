/*
 * Help text for signing in through the browser with the AWS CLI, arranged as who it suits, what
 * must be installed, the login itself and what to do when it stalls.
 */
import type { DocsPageText } from '../../docsPage.ts';

/**
 * The check of the installed CLI comes before the profile name and Region, because without the aws
 * login command the later steps cannot be carried out. The tips cover the two points where the
 * flow can hang: no browser opens after the start button, or the sign-in is done and the app has
 * not noticed. The double-quoted content string is there for its apostrophe, while the labels
 * inside the texts use curly quotes and need no escaping.
 */
export const cliAuth: DocsPageText = {
  id: 'cli-auth',
  title: 'AWS CLI Browser Login',
  sections: [
    {
      heading: 'When It Fits',
      content:
        'You sign in to the AWS console with a password, and have neither access keys nor Identity Center. Corvane then borrows the sign-in of the console through the AWS CLI.',
    },
    {
      heading: 'What It Needs',
      content:
        'An AWS CLI that knows the command aws login. The first step of the dialog looks at yours and says whether it is new enough.',
    },
    {
      heading: 'Login Flow',
      content: 'You need a browser, and the password of the console.',
      steps: [
        'Press the three dots in the top bar and choose “Add new profile”.',
        'Choose “Browser CLI Login”.',
        'Press “Continue” when the AWS CLI has been found.',
        'Type a “Profile name” and choose the Region of your buckets.',
        'Press “Start Browser Login”.',
        'Sign in on the page that your browser opens.',
        'Come back to Corvane, which notices it by itself.',
      ],
    },
    {
      heading: 'Good to Know',
      content:
        "The sign-in is kept in a folder of Corvane's own. The profiles of your terminal stay as they are.",
      tips: [
        'If no browser opens, press “Copy authorization URL” and paste the address into one.',
        'If Corvane still waits though you are done, press “Check Status Manually”.',
        'Signing in as the root user works, and Corvane warns you: make a user for yourself instead.',
        'The timer in the tab of the account shows how long the session lasts. A click on it signs you in again.',
      ],
    },
  ],
  relatedPages: ['access-keys-auth', 'sso-auth'],
};

/*
 * Help text for the profile menu, which ends with advice on choosing between the sign-in methods
 * that the neighbouring pages explain.
 */
import type { DocsPageText } from '../../docsPage.ts';

/**
 * The steps send the reader to the saved accounts first and to the other two groups only if the
 * account is not there. The last section is the comparison of all three methods, and relatedPages
 * lists exactly those three, so a new method would touch both places.
 */
export const authSwitcher: DocsPageText = {
  id: 'auth-switcher',
  title: 'Auth Method Switcher',
  sections: [
    {
      heading: 'What It Shows',
      content:
        'The button at the top right has the name of the profile you are in, and a sign for how you came in: keys, Identity Center or the AWS CLI.',
    },
    {
      heading: 'Using It',
      content: 'Its menu has all that this computer knows, by kind.',
      steps: [
        'Press the button with the name of your profile.',
        'Look under “SAVED ACCOUNTS” first: those are the ones that you have used in Corvane.',
        'Choose one under “SSO PROFILES” or “ACCESS KEY PROFILES” if it is not there.',
        'Wait for the buckets on the left to change.',
      ],
    },
    {
      heading: 'Which Method Fits',
      content:
        'Take Identity Center if your company has it: nothing lies around that could be stolen for long. Take the browser login of the AWS CLI if you have a console password. Take access keys for servers other than AWS, and where nothing else works.',
    },
  ],
  relatedPages: ['access-keys-auth', 'sso-auth', 'cli-auth'],
};

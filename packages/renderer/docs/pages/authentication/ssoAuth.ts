/*
 * Help text for the Identity Center login, from finding the start URL to renewing a session that
 * is about to end.
 */
import type { DocsPageText } from '../../docsPage.ts';

/**
 * Two Regions are asked for and are easily mixed up. With Identity Center in eu-central-1 and
 * buckets in us-east-1, the fourth step takes the first and the ninth step takes the second. The
 * code comparison has to stand before the approval, because approving an unknown code would grant
 * access to a login that somebody else began. For the timer, a session ending at 17:00 changes
 * colour at 16:55. Account and role come after the browser steps since the list depends on who
 * signed in.
 */
export const ssoAuth: DocsPageText = {
  id: 'sso-auth',
  title: 'AWS IAM Identity Center (SSO)',
  sections: [
    {
      heading: 'When It Fits',
      content:
        'Your company has a page where you log in once and find your AWS accounts. There are no keys to copy, and those behind it end by themselves after some hours.',
    },
    {
      heading: 'SSO Login Flow',
      content: 'Have the address of that page at hand. It ends in /start.',
      steps: [
        'Press the three dots in the top bar and choose “Add new profile”.',
        'Choose “SSO Profile”.',
        'Paste the “AWS Identity Center Start URL”.',
        'Type the “SSO Region”. It is the one of Identity Center, which need not be the one of your buckets.',
        'Press “Continue”, then “Open Authorization Page”. Your browser opens.',
        'Compare the code in the browser with the one in Corvane, and only then allow the access.',
        'Come back, and choose the account under “Select AWS Account”.',
        'Choose what you want to be there under “Select IAM Role”.',
        'Type a “Profile Name” and the “Default Region” of your buckets.',
        'Press “Complete Setup”.',
      ],
    },
    {
      heading: 'When the Session Ends',
      content:
        'A small timer stands in the tab of the account. Its colour changes five minutes before the session ends, and a click on it signs you in again, into the same profile. Going to a profile with access keys ends the session, too.',
      tips: [
        'Transfers wait for the new sign-in. They need not begin anew.',
        'If an account is missing from the list, nobody has assigned it to you. The administrator of Identity Center can.',
        'A code is good for some minutes. When it has expired, go back and begin again.',
      ],
    },
  ],
  relatedPages: ['access-keys-auth', 'cli-auth', 'multi-account'],
};

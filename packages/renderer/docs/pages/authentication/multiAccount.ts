/*
 * Help text on moving between profiles, covering the switch itself, what becomes of running
 * transfers, and which profile the next start returns to.
 */
import type { DocsPageText } from '../../docsPage.ts';

/**
 * The section on running work makes a distinction that must stay exact. Take a download and an
 * upload started in profile A: after a switch to B the download runs on, while the upload waits
 * until A is active again. Work that would be left half done is the third case, where the app asks
 * first. The last switching step repeats the look at the button because changes go to whichever
 * profile is active.
 */
export const multiAccount: DocsPageText = {
  id: 'multi-account',
  title: 'Multi-Account Management',
  sections: [
    {
      heading: 'One Profile at a Time',
      content:
        'You work in one profile at a time. The others are a click away, and what they had begun is remembered.',
    },
    {
      heading: 'Switching Profiles',
      content: 'The menu of profiles stands at the top right and shows the one that you are in.',
      steps: [
        'Press the button with the name of your profile.',
        'Choose another one.',
        'Sign in again if its session has ended.',
        'Look at the button once more before you change anything.',
      ],
    },
    {
      heading: 'What Happens to Running Work',
      content:
        'What comes to this computer runs on. All other transfers belong to the profile that started them: they wait, and go on when you are back. Where something would stay half done, such as a deletion of many files, Corvane asks before you go.',
    },
    {
      heading: 'Starting Corvane',
      content:
        'At the next start you are signed in to the profile that you left, at the folder that you had open.',
      tips: [
        'Without a network Corvane waits, and signs in once there is one.',
        'If the session has ended meanwhile, you are asked to sign in.',
        'After “Log out” you begin signed out.',
      ],
    },
    {
      heading: 'From the Command Palette',
      content:
        "Press Cmd+K or Ctrl+K and type a part of the profile's name. The row “Switch to” with its name does the same as the menu.",
    },
  ],
  relatedPages: ['access-keys-auth', 'sso-auth', 'cli-auth', 'auth-switcher'],
};

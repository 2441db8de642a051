/*
 * Help text for keeping the present sign-in as a named account, and for switching to or forgetting
 * such accounts.
 */
import type { DocsPageText } from '../../docsPage.ts';

/**
 * The first tip separates the local copy from the key at AWS: forgetting removes only the former,
 * so a leaked key would still work. The second ties how long an account lasts to the presence of a
 * keyring.
 */
export const savedAccountsPanel: DocsPageText = {
  id: 'saved-accounts-panel',
  title: 'Saved Accounts Panel',
  sections: [
    {
      heading: 'What It Is For',
      content:
        'You are signed in with keys that Corvane has not saved, and want to come back tomorrow. Select a bucket, choose “Advanced features” in the menu “More”, and open the tab “Accounts”. “Save Current” keeps the present sign-in under a name of yours.',
    },
    {
      heading: 'Switching and Forgetting',
      content:
        '“Switch” signs you in to another account. The button beside it forgets one, after a question.',
      tips: [
        'Forgetting an account changes nothing at AWS. Its access key stays valid until you deactivate it there.',
        'Without a keyring on this computer, saved accounts last only until you close Corvane.',
      ],
    },
  ],
  relatedPages: ['multi-account', 'account-tabs'],
};

/*
 * Help text on seeing the buckets of several saved accounts in one list.
 */
import type { DocsPageText } from '../../docsPage.ts';

/**
 * The toggle needs a second saved account, so with one the reader will not find it. Opening
 * another account's bucket also changes the active profile, which is why multi-account is linked.
 */
export const allAccountsView: DocsPageText = {
  id: 'all-accounts-view',
  title: 'All Accounts View',
  sections: [
    {
      heading: 'What It Shows',
      content:
        'The buckets of all saved accounts in one list, each under its account. Press the layers above the list of buckets, “Toggle All Accounts view”. They are there once you have saved a second account.',
    },
    {
      heading: 'Working With It',
      content: 'A click on a bucket of another account switches to that account first.',
      tips: [
        'An account whose session has ended shows that, with a way to sign in.',
        'Opening the view takes a single request for each account.',
      ],
    },
  ],
  relatedPages: ['viewing-buckets', 'multi-account', 'account-tabs'],
};

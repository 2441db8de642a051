/*
 * Static help text on working with several accounts in tabs, from the reason for having them to
 * closing them.
 */
import type { DocsPageText } from '../../docsPage.ts';

/**
 * Closing a tab and forgetting its saved account are one act here, so the last section states the
 * consequence first and then the way round it, which is to leave the tab open. savedAccountsPanel
 * and allAccountsView point here by the id.
 */
export const accountTabs: DocsPageText = {
  id: 'account-tabs',
  title: 'Account Tabs',
  sections: [
    {
      heading: 'Why Tabs',
      content:
        'With two or three accounts that you use all day, a tab for each is faster than a menu. Each remembers its bucket and folder.',
    },
    {
      heading: 'Opening and Using Them',
      content: 'The tabs stand under the top bar. The dot marks the account whose keys are in use.',
      steps: [
        'Press the plus, “Open account in new tab”.',
        'Choose a saved account.',
        'Click another tab to go there.',
      ],
    },
    {
      heading: 'Closing Them',
      content:
        'The cross closes a tab, and Corvane forgets the saved account with it, after a question. To keep the account, leave its tab open.',
      tips: ['With the arrow keys you walk along the tabs, and Delete closes one.'],
    },
  ],
  relatedPages: ['multi-account', 'saved-accounts-panel', 'all-accounts-view'],
};

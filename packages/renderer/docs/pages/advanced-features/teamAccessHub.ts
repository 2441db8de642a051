/*
 * Help text on the ready-made message that tells a new colleague where to work.
 */
import type { DocsPageText } from '../../docsPage.ts';

/**
 * The message gives directions and no rights, which is why the last section asks for an access of
 * the colleague's own. Without one, the link in the message would not open the folder for them.
 */
export const teamAccessHub: DocsPageText = {
  id: 'team-access-hub',
  title: 'Team Access Hub',
  sections: [
    {
      heading: 'What It Is For',
      content:
        'A new colleague is to work where you do. The “Team access hub” in Operate writes a text with the account, the Region, the bucket and a link, ready to be sent. It is about a saved profile, so save yours first.',
    },
    {
      heading: 'What Is Not in It',
      content: 'No key, no password, and no right. Send it by any way that you like.',
    },
    {
      heading: 'What Your Colleague Needs',
      content:
        'An access of their own, from whoever runs the account. With that, the link opens the very folder.',
    },
  ],
  relatedPages: ['desktop-folder-bridge', 'secure-sharing-upload-requests', 'global-search'],
};

/*
 * Gathers the nine authentication pages into one ordered list, so that a consumer needs a single
 * import for the section.
 */
import type { DocsPageText } from '../../docsPage.ts';
import { accessKeysAuth } from './accessKeysAuth.ts';
import { accountTabs } from './accountTabs.ts';
import { authDoctor } from './authDoctor.ts';
import { authSwitcher } from './authSwitcher.ts';
import { cliAuth } from './cliAuth.ts';
import { multiAccount } from './multiAccount.ts';
import { savedAccountsPanel } from './savedAccountsPanel.ts';
import { ssoAuth } from './ssoAuth.ts';
import { tlsAndProxy } from './tlsAndProxy.ts';

/**
 * The order is deliberate and differs from the alphabetical imports: sign-in methods, then
 * handling several accounts, then troubleshooting.
 */
export const authentication: readonly DocsPageText[] = [
  accessKeysAuth,
  ssoAuth,
  cliAuth,
  multiAccount,
  authSwitcher,
  accountTabs,
  savedAccountsPanel,
  authDoctor,
  tlsAndProxy,
];

/*
 * Lists the catalog entries for signing in, for help with connections and support, and for logging
 * out. Both groups are `global`, so they need no selected bucket. None of their actions stands in
 * an area table, which makes them `core` and keeps them available whichever use cases are chosen.
 */
import { entriesAt } from './entriesAt.ts';

/**
 * The three ways to sign in share one path and differ in their shell action. The keywords repeat
 * `log in login connect` so that a search for any of these words can lead to each of them.
 */
const profiles = entriesAt({ scope: 'global', path: ['Top bar', 'More', 'Add new profile'] }, [
  {
    id: 'account-add-access-key',
    title: 'Sign in with access keys',
    target: { kind: 'shell', action: 'add-access-key-profile' },
    docs: { pageId: 'access-keys-auth', section: 'Creating a Profile' },
    keywords: 'log in login connect credentials secret iam user',
  },
  {
    id: 'account-add-sso',
    title: 'Sign in with SSO',
    target: { kind: 'shell', action: 'add-sso-profile' },
    docs: { pageId: 'sso-auth', section: 'SSO Login Flow' },
    keywords: 'log in login connect iam identity center single sign-on',
  },
  {
    id: 'account-add-cli-login',
    title: 'Sign in with the AWS CLI',
    target: { kind: 'shell', action: 'add-cli-login' },
    docs: { pageId: 'cli-auth', section: 'Login Flow' },
    keywords: 'log in login connect browser console',
  },
]);

/**
 * The group's path suits only entries that sit directly in the profile menu. Auth doctor and the
 * network settings name `Account` instead, and copying diagnostics gives the longer path through
 * Contact support. The targets are mixed as well: support and logging out are top bar actions, the
 * others shell actions.
 */
const help = entriesAt({ scope: 'global', path: ['Profile menu'] }, [
  {
    id: 'account-auth-doctor',
    title: 'Auth doctor',
    path: ['Account'],
    target: { kind: 'shell', action: 'auth-doctor' },
    docs: { pageId: 'auth-doctor' },
    keywords: 'sign-in problem login error access denied expired credentials diagnose fix',
  },
  {
    id: 'account-network-settings',
    title: 'TLS & proxy settings',
    path: ['Account'],
    target: { kind: 'shell', action: 'network-settings' },
    docs: { pageId: 'tls-and-proxy' },
    keywords: 'network certificate ca self-signed corporate firewall',
  },
  {
    id: 'account-support',
    title: 'Contact support',
    target: { kind: 'topbar', action: 'support' },
    docs: { pageId: 'support' },
    keywords: 'help email problem bug feedback feature request',
  },
  {
    id: 'account-copy-diagnostics',
    title: 'Copy diagnostics',
    path: ['Profile menu', 'Contact support'],
    target: { kind: 'shell', action: 'copy-diagnostics' },
    docs: { pageId: 'support', section: 'Diagnostics' },
    keywords: 'log report errors version bug',
  },
  {
    id: 'account-log-out',
    title: 'Log out',
    target: { kind: 'topbar', action: 'log-out' },
    docs: { pageId: 'account-and-billing', section: 'Logging Out' },
    keywords: 'sign out logout signout disconnect',
  },
]);

export const accountEntries = [...profiles, ...help];

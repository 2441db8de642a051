/*
 * Lists the settings that can be reached as features: theme, language, how many tools are shown,
 * request timing and the clearing of recents. Nearly all targets are shell actions, and a choice
 * among several values is one action with a value, such as 'set-theme' with 'dark'. findFeature
 * does not read that value, so an action name alone leads to the first entry that has it, and the
 * others are found by id.
 */
import { entriesAt } from './entriesAt.ts';

/**
 * Light comes first, so of these three it is the one findFeature('set-theme') gives; dark needs
 * 'preferences-theme-dark'. The system theme writes its own docs because it has a section to
 * itself.
 */
const themes = entriesAt(
  {
    scope: 'global',
    path: ['Top bar', 'More', 'Theme'],
    docs: { pageId: 'themes', section: 'Changing Theme' },
  },
  [
    {
      id: 'preferences-theme-light',
      title: 'Light theme',
      target: { kind: 'shell', action: 'set-theme', value: 'light' },
      keywords: 'appearance mode bright day color',
    },
    {
      id: 'preferences-theme-dark',
      title: 'Dark theme',
      target: { kind: 'shell', action: 'set-theme', value: 'dark' },
      keywords: 'appearance mode night black color',
    },
    {
      id: 'preferences-theme-system',
      title: 'System theme',
      target: { kind: 'shell', action: 'set-theme', value: 'system' },
      docs: { pageId: 'themes', section: 'System Detection' },
      keywords: 'appearance mode automatic color',
    },
  ],
);

/**
 * The first entry opens the language choice through the top bar and sits one level higher; the
 * rest set a locale at once. Titles pair the language's own name with the English one, and the
 * Spanish keywords add the spelling without the tilde.
 */
const languages = entriesAt(
  { scope: 'global', path: ['Top bar', 'More', 'Language'], docs: { pageId: 'language-settings' } },
  [
    {
      id: 'preferences-language',
      title: 'Language',
      path: ['Top bar', 'More'],
      target: { kind: 'topbar', action: 'language' },
      keywords: 'locale translation region english hindi spanish japanese',
    },
    {
      id: 'preferences-language-en',
      title: 'English',
      target: { kind: 'shell', action: 'set-locale', value: 'en' },
      keywords: 'locale translation',
    },
    {
      id: 'preferences-language-hi',
      title: 'हिन्दी · Hindi',
      target: { kind: 'shell', action: 'set-locale', value: 'hi' },
      keywords: 'locale translation',
    },
    {
      id: 'preferences-language-es',
      title: 'Español · Spanish',
      target: { kind: 'shell', action: 'set-locale', value: 'es' },
      keywords: 'espanol locale translation',
    },
    {
      id: 'preferences-language-ja',
      title: '日本語 · Japanese',
      target: { kind: 'shell', action: 'set-locale', value: 'ja' },
      keywords: 'locale translation',
    },
  ],
);

/**
 * Showing everything and showing essentials are two separate actions, not one action with a value,
 * so findFeature can tell them apart by action name.
 */
const amount = entriesAt({ scope: 'global', path: ['Top bar', 'More'] }, [
  {
    id: 'preferences-use-cases',
    title: 'What I use S3 for',
    target: { kind: 'shell', action: 'open-use-case-picker' },
    docs: { pageId: 'essentials-mode', section: 'Choosing Your Use Cases' },
    keywords: 'use cases essentials hide tools simplify',
  },
  {
    id: 'preferences-show-everything',
    title: 'Show everything',
    target: { kind: 'shell', action: 'show-everything' },
    docs: { pageId: 'essentials-mode', section: 'Showing Everything' },
    keywords: 'all features tools hidden advanced expert essentials off',
  },
  {
    id: 'preferences-essentials',
    title: 'Show essentials only',
    target: { kind: 'shell', action: 'use-essentials' },
    docs: { pageId: 'essentials-mode', section: 'Overview' },
    keywords: 'essentials mode simple fewer tools hide',
  },
]);

/**
 * Only the scope is shared here. The two features sit in unrelated places, so each must give its
 * own path.
 */
const others = entriesAt({ scope: 'global' }, [
  {
    id: 'preferences-request-timing',
    title: 'Show or hide request timing',
    path: ['Browse', 'Status strip'],
    target: { kind: 'shell', action: 'toggle-request-timing' },
    docs: { pageId: 'browse-performance', section: 'Fast Folder and Page Navigation' },
    keywords: 'latency milliseconds developer toggle',
  },
  {
    id: 'preferences-clear-recents',
    title: 'Clear recent objects and commands',
    path: ['Command palette'],
    target: { kind: 'shell', action: 'clear-recents' },
    docs: { pageId: 'command-palette', section: 'Recents' },
    keywords: 'history forget reset privacy',
  },
]);

/**
 * Moving entries with the same action past each other changes which one a lookup by action
 * returns.
 */
export const preferenceEntries = [...themes, ...languages, ...amount, ...others];

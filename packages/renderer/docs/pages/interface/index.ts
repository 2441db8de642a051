/*
 * Gathers the help pages about the interface into one ordered list.
 */
import type { DocsPageText } from '../../docsPage.ts';
import { essentialsMode } from './essentialsMode.ts';
import { keyboardShortcuts } from './keyboardShortcuts.ts';
import { languageSettings } from './languageSettings.ts';
import { support } from './support.ts';
import { themes } from './themes.ts';

/**
 * The order is set by hand and differs from the alphabetical imports; a new page needs both an
 * import and an entry.
 */
export const interfacePages: readonly DocsPageText[] = [
  themes,
  keyboardShortcuts,
  support,
  languageSettings,
  essentialsMode,
];

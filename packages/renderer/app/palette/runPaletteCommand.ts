/*
 * Holds the palette's own actions in one table, from the action's name to a function.
 * `runPaletteCommand` looks the name up and passes on the context and the optional value. Some
 * actions call back into the window through the context, some send a window event or call an
 * opener of another module, and some change a store and tell of it in a toast.
 */
import {
  openAuthDoctor,
  openNetworkSettings,
  requestProfileAuthentication,
} from '../../connections/index.ts';
import { openMoneyLeaks } from '../../cost/index.ts';
import {
  browsePreferencesStore,
  clearRecentCommands,
  inspectorStore,
  interfaceModeStore,
  localeStore,
  openTransfersPanel,
  sendWindowEvent,
  supportedLocales,
} from '../../window/index.ts';
import { copyDiagnosticsToClipboard, DIAGNOSTICS_REDACTION_NOTE } from '../diagnostics/diagnosticsText.ts';
import { requestThemeChange } from '../theme/requestThemeChange.ts';
import { isTheme } from '../theme/themes.ts';
import type { PaletteContext } from './paletteContext.ts';

/**
 * The result is left open because the actions differ: some give back what they called, some a
 * promise, some nothing.
 */
type Command = (context: PaletteContext, value: string | undefined) => unknown;

/**
 * Three actions read the value. 'money-leaks' passes on the selected bucket only for the value
 * 'bucket' and otherwise opens without one; 'set-theme' takes 'system' for anything that is not a
 * theme; 'set-locale' ignores what it does not know.
 */
const commands: Record<string, Command> = {
  'toggle-sidebar': ({ onToggleSidebar }) => onToggleSidebar(),
  'folder-sync': ({ onOpenFolderSync }) => onOpenFolderSync(),
  'transfers-panel': () => openTransfersPanel(),
  'toggle-request-timing': ({ push }) =>
    push(
      browsePreferencesStore.getState().toggleRequestTiming()
        ? {
            title: 'Request timing shown',
            message: 'The Browse status strip now shows how long each listing request took.',
          }
        : {
            title: 'Request timing hidden',
            message: 'The Browse status strip shows only the source and object count.',
          },
    ),
  'compatible-connection': () => sendWindowEvent('mirelo:open-compatible-connection'),
  'external-protocol': () => sendWindowEvent('mirelo:open-external-protocol'),
  'auth-doctor': () => openAuthDoctor(),
  'copy-diagnostics': async ({ push }) => {
    // Only the report and its copying are tried here. The return in the catch keeps the success
    // toast from following the error.
    try {
      await copyDiagnosticsToClipboard();
    } catch {
      push({ variant: 'error', title: 'Copy failed', message: "Couldn't build the diagnostics report." });
      return;
    }
    push({
      variant: 'success',
      title: 'Diagnostics copied',
      message: `${DIAGNOSTICS_REDACTION_NOTE} Paste into your email to support.`,
    });
  },
  'network-settings': () => openNetworkSettings(),
  'cost-explorer': () => sendWindowEvent('mirelo:open-cost-explorer'),
  'money-leaks': ({ selectedBucket }, value) =>
    openMoneyLeaks(value === 'bucket' ? selectedBucket : undefined),
  'virtual-drive-setup': () => sendWindowEvent('mirelo:open-virtual-drive-setup'),
  'native-drives': () => sendWindowEvent('mirelo:open-native-drives'),
  'add-access-key-profile': () => requestProfileAuthentication('accessKey'),
  'add-sso-profile': () => requestProfileAuthentication('sso'),
  'add-cli-login': () => requestProfileAuthentication('cli'),
  'set-theme': (_, value) => requestThemeChange(isTheme(value) ? value : 'system'),
  'set-locale': (_, value) => {
    // Searching the list turns free text into a known id. An unknown or missing value finds
    // nothing, and the language stays as it is.
    const locale = supportedLocales.find(({ id }) => id === value);
    if (locale) localeStore.getState().setLocale(locale.id);
  },
  'open-use-case-picker': () => interfaceModeStore.getState().openPicker(),
  'show-everything': ({ push }) => {
    // The store's state is fetched when the action runs, not when the table is built, as in the
    // other actions here that use a store.
    interfaceModeStore.getState().showEverything();
    push({
      variant: 'success',
      title: 'Showing everything',
      message: 'Every workspace and tool is visible.',
    });
  },
  'use-essentials': ({ push }) => {
    interfaceModeStore.getState().enableEssentials();
    push({
      variant: 'success',
      title: 'Essentials mode on',
      message: 'Tools outside your use cases are hidden. Search here to reach any of them.',
    });
  },
  'clear-recents': ({ push }) => {
    // Recent objects and recent commands are kept in different places, so both must be cleared
    // before the toast can speak for both.
    inspectorStore.getState().clearRecents();
    clearRecentCommands();
    push({ variant: 'success', title: 'Cleared', message: 'Recent objects and commands reset.' });
  },
};

/** Runs one of the palette's own actions; any other does nothing. */
export function runPaletteCommand(action: string, value: string | undefined, context: PaletteContext) {
  // Gives back the action's own result, so a caller must await it to know that an asynchronous one
  // such as 'copy-diagnostics' has ended.
  return commands[action]?.(context, value);
}

import { answerOf } from '../answers/answerOf.ts';
import { messageOf } from '../answers/messageOf.ts';
import { athenaWorkbenchStore } from '../cost/index.ts';
import { accessEditsStore, inspectorStore, openTabsStore } from '../window/index.ts';
import { providerHintsEntry } from './compatible/providerHints.ts';
import { authMethodStore } from './stores/authMethodStore.ts';
import { credentialsStore } from './stores/credentialsStore.ts';
import { regionStore } from './stores/regionStore.ts';
import { savedAccountsStore } from './stores/savedAccountsStore.ts';
import { ssoProfilesStore } from './stores/ssoProfilesStore.ts';

/** What web storage keeps: how the interface looks on this device, whoever uses it, and what was written on it. */
const keptEntries = [
  'theme',
  'sidebarCollapsed',
  'mirelo:interface-mode',
  'mirelo:browse-preferences',
  'mirelo:locale',
  'mirelo.lambdaWorkbench.drafts.v1',
  'mirelo.lambdaWorkbench.testEvents.v1',
];

/**
 * Forgets in the window who was signed in, and in the main process the connection for the next start. It never fails,
 * but answers what could not be done, in sentences for the user.
 */
export async function clearAllUserData({
  preserveSavedConfiguration = false,
}: {
  /** Keeps the saved accounts with their settings, and the profiles of IAM Identity Center. */
  preserveSavedConfiguration?: boolean;
} = {}): Promise<{ errors: string[] }> {
  const errors: string[] = [];
  const attempt = async (what: string, step: () => unknown) => {
    try {
      await step();
    } catch (error) {
      console.error(`[clearAllUserData] Failed to ${what}:`, error);
      errors.push(`Failed to ${what}: ${messageOf(error, String(error))}`);
    }
  };

  await attempt('clear secure credentials', () =>
    answerOf(api.secureStoreClearCredentials(), 'Secure credential cleanup failed'),
  );
  if (!preserveSavedConfiguration)
    await attempt('clear secure accounts', () =>
      answerOf(api.secureStoreClearAccounts(), 'Saved-account cleanup failed'),
    );

  const accounts = savedAccountsStore.getState();
  const resets = {
    credentials: credentialsStore.getState().resetCredentials,
    region: regionStore.getState().resetRegion,
    authMethod: authMethodStore.getState().clearAuth,
    savedAccounts: preserveSavedConfiguration
      ? () => accounts.setActiveAccount(null)
      : accounts.resetAccounts,
    openTabs: () => openTabsStore.setState({ tabs: [], activeTabId: null }),
    recentObjects: inspectorStore.getState().clearRecents,
    policyHistory: () => inspectorStore.getState().clearPolicyHistory(),
    accessEdits: () => accessEditsStore.setState({ edits: [] }),
    ssoProfiles: preserveSavedConfiguration
      ? () => ssoProfilesStore.setState({ activeProfileId: null })
      : ssoProfilesStore.getState().clearAllProfiles,
    athenaWorkbench: () => preserveSavedConfiguration || athenaWorkbenchStore.setState({ configs: {} }),
  };
  for (const [name, reset] of Object.entries(resets)) await attempt(`reset ${name} store`, reset);

  await attempt('clear localStorage', () => {
    const names = preserveSavedConfiguration
      ? [...keptEntries, 'sso-profiles', 'athena-workbench', providerHintsEntry]
      : keptEntries;
    const kept = names.map((name) => [name, localStorage.getItem(name)] as const);
    localStorage.clear();
    for (const [name, value] of kept) if (value !== null) localStorage.setItem(name, value);
  });
  return { errors };
}

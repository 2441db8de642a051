import { isSameEndpoint } from '@corvane/bridge/connections/isSameEndpoint.ts';
import { changeAccount } from '../session/accountSwitch.ts';
import { signInOrStay } from '../session/actualSession.ts';
import { showAccount } from '../session/switchToSavedAccount.ts';
import { credentialsStore } from '../stores/credentialsStore.ts';
import { keepAccount } from '../stores/keepAccount.ts';
import { type SavedAccount, signInNameOf } from '../stores/savedAccount.ts';
import { savedAccountsStore } from '../stores/savedAccountsStore.ts';
import { writeProviderHint } from './providerHints.ts';

interface ServerSignIn {
  accessKeyId: string;
  secretAccessKey: string;
  region: string;
  endpointUrl: string;
  forcePathStyle: boolean;
  /** What to call a new account; the server's name unless given. */
  label: string;
  /** The saved account whose keys are given anew, if it is at the same server. */
  renewed: SavedAccount | undefined;
  /** The preset that was chosen, when nothing else tells what server it is. */
  providerHint: string | undefined;
}

/** Signs in to a compatible server and keeps it as a saved account. Answers false when the user decided against it. */
export async function signInToServer(signIn: ServerSignIn): Promise<boolean> {
  const { accessKeyId, secretAccessKey, region, endpointUrl, forcePathStyle, providerHint } = signIn;
  const accounts = savedAccountsStore
    .getState()
    .accounts.filter((account) => isSameEndpoint(account.endpointUrl, endpointUrl));
  const known =
    accounts.find(({ id }) => id === signIn.renewed?.id) ??
    accounts.find((account) => account.accessKeyId === accessKeyId);
  // What was begun under an account's name is found again by it.
  const label = known?.label || unusedLabel(signIn.label.trim() || new URL(endpointUrl).host);

  const reply = await changeAccount({ id: known?.id, label }, async () => {
    const reply = await signInOrStay(() =>
      api.loginWithCredentials({
        accessKeyId,
        secretAccessKey,
        regionType: region,
        profileName: known ? signInNameOf(known) : label,
        endpointUrl,
        forcePathStyle,
      }),
    );
    if (!reply.success) return reply;
    const { endpoint, ...addressing } = reply.compatibleEndpoint ?? { endpoint: endpointUrl, forcePathStyle };
    const server = { accessKeyId, region, endpointUrl: endpoint, ...addressing };
    writeProviderHint(endpoint, providerHint);
    credentialsStore.getState().setManagedSession({ credentialType: 'accessKey', ...server });
    const account = { ...server, secretAccessKey, authMethod: 'accessKey', label } as const;
    showAccount(keepAccount(account, known), reply.buckets);
    return reply;
  });
  if ('hasStayed' in reply) return false;
  if (!reply.success) throw new Error(reply.error || 'Connection failed');
  return true;
}

/** The label, with a number when another account has it already. */
function unusedLabel(label: string): string {
  const taken = new Set(savedAccountsStore.getState().accounts.map((account) => account.label));
  let unused = label;
  for (let number = 2; taken.has(unused); number++) unused = `${label} ${number}`;
  return unused;
}

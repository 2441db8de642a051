import { isSameEndpoint } from '@corvane/bridge/connections/isSameEndpoint.ts';
import { answerOf } from '../../answerOf.ts';
import { signInOrStay } from '../session/actualSession.ts';
import { showAccount } from '../session/switchToSavedAccount.ts';
import { credentialsStore } from '../stores/credentialsStore.ts';
import { savedAccountsStore } from '../stores/savedAccountsStore.ts';
import { writeProviderHint } from './providerHints.ts';

export interface ServerSignIn {
  accessKeyId: string;
  secretAccessKey: string;
  region: string;
  endpointUrl: string;
  forcePathStyle: boolean;
  /** What to call a connection that is not saved; the server's name unless given. */
  label: string;
  /** The preset that was chosen, when nothing else tells what server it is. */
  providerHint: string | undefined;
}

/**
 * Signs in to an S3-compatible server. It does not become a saved account, but one that has these keys is the active
 * one then. When it fails, the user stays signed in as before.
 */
export async function signInToServer(signIn: ServerSignIn): Promise<void> {
  const { accessKeyId, secretAccessKey, region, endpointUrl, forcePathStyle, providerHint } = signIn;
  const { accounts, updateAccount } = savedAccountsStore.getState();
  const account = accounts.find(
    (one) => one.accessKeyId === accessKeyId && isSameEndpoint(one.endpointUrl, endpointUrl),
  );
  // Under another name the saved account would not be found again.
  const label = account?.label || signIn.label.trim() || new URL(endpointUrl).hostname;

  const signedIn = signInOrStay(() =>
    api.loginWithCredentials({
      accessKeyId,
      secretAccessKey,
      regionType: region,
      profileName: label,
      endpointUrl,
      forcePathStyle,
    }),
  );
  const { compatibleEndpoint, buckets } = await answerOf(signedIn, 'Connection failed');

  const server = compatibleEndpoint ?? { endpoint: endpointUrl, forcePathStyle };
  writeProviderHint(server.endpoint, providerHint);
  credentialsStore.getState().setManagedSession({
    credentialType: 'accessKey',
    accessKeyId,
    region,
    endpointUrl: server.endpoint,
    forcePathStyle: server.forcePathStyle,
  });
  if (account) updateAccount(account.id, { secretAccessKey, region, forcePathStyle });
  showAccount({ id: account?.id ?? null, authMethod: 'accessKey', label }, buckets);
}

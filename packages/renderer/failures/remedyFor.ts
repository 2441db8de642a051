import {
  credentialsStore,
  openNetworkSettings,
  requestProfileAuthentication,
  type SavedAccount,
  savedAccountsStore,
} from '../connections/index.ts';
import { sendWindowEvent } from '../window/index.ts';
import type { Problem } from './problemOf.ts';

interface Remedy {
  label: string;
  run: () => void;
  /** Trying again would fail again without it. */
  isBest?: true;
}

/** What the user can do about it beside trying again. */
export function remedyFor(problem: Problem): Remedy | undefined {
  const { endpointUrl } = credentialsStore.getState();
  const openConnection = () => sendWindowEvent('mirelo:open-compatible-connection');
  const renewConnection = () => {
    const account = savedAccountsStore.getState().getActiveAccount();
    sendWindowEvent('mirelo:open-compatible-connection', account ? { account } : undefined);
  };
  const network = {
    label: 'TLS and proxy settings',
    run: () => openNetworkSettings(endpointUrl ? { endpoint: endpointUrl } : {}),
  };
  switch (problem) {
    case 'permission':
      return { label: 'Use another account', run: endpointUrl ? openConnection : () => signIn() };
    case 'unsupported':
      return { label: 'Sign in to AWS', run: () => signIn(), isBest: true };
    case 'session':
    case 'region':
      return endpointUrl
        ? { label: 'Open the connection', run: renewConnection, isBest: true }
        : {
            label: 'Sign in again',
            run: () => signIn(savedAccountsStore.getState().getActiveAccount()),
            isBest: true,
          };
    case 'certificate':
      return { ...network, isBest: true };
    case 'unreachable':
      return network;
    case 'bucket':
      return {
        label: 'Refresh the bucket list',
        run: () => sendWindowEvent('mirelo:sidebar-action', { action: 'refresh-buckets' }),
        isBest: true,
      };
    default:
      return undefined;
  }
}

/** Renews the account's sign-in, or makes a new one of the kind in use. */
function signIn(account: SavedAccount | null = null): void {
  requestProfileAuthentication(
    account?.authMethod ?? credentialsStore.getState().credentialType,
    account ?? undefined,
  );
}

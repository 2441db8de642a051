import { visibleName, visibleText } from '@corvane/bridge/visibleText.ts';
import { useStore } from 'zustand';
import {
  credentialsStore,
  openNetworkSettings,
  requestProfileAuthentication,
  type SavedAccount,
  savedAccountsStore,
} from '../../connections/index.ts';
import { type Obstacle, obstacleOf } from '../../requests/index.ts';
import { Button, PageState } from '../../ui/index.ts';
import { sendWindowEvent } from '../../window/index.ts';
import { adviceFor } from './describeListingFailure.ts';
import { upLabel } from './upLabel.ts';

interface BrowserErrorStateProps {
  /** The folder's prefix; empty for the bucket's root. */
  path: string;
  error: Error & { code?: string | undefined };
  onRetry: () => void;
  /** Absent at the bucket's root. */
  onNavigateUp?: (() => void) | undefined;
  /** Explains why access was denied. */
  onDiagnose?: (() => void) | undefined;
}

/** Stands for a folder that could not be listed: says why, and leads on. */
export function BrowserErrorState({
  path,
  error,
  onRetry,
  onNavigateUp,
  onDiagnose,
}: BrowserErrorStateProps) {
  const { endpointUrl, region } = useStore(credentialsStore);
  const obstacle = obstacleOf(error);
  const remedy = remedyFor(obstacle, endpointUrl);
  return (
    <PageState
      variant={obstacle === 'permission' ? 'permission' : 'error'}
      role="alert"
      title={
        <span className="whitespace-pre-wrap">Couldn’t load objects from {visibleName(path) || 'root'}</span>
      }
      description={
        <>
          {adviceFor(obstacle, { endpointUrl, region })}
          <span className="wrap-anywhere mt-2 block text-xs">{visibleText(reasonOf(error))}</span>
        </>
      }
      action={
        <>
          {remedy?.isBest && <Button onClick={remedy.run}>{remedy.label}</Button>}
          <Button variant={remedy?.isBest ? 'outline' : 'default'} onClick={onRetry}>
            Try again
          </Button>
          {onDiagnose && (
            <Button variant="outline" onClick={onDiagnose}>
              Explain this denial
            </Button>
          )}
          {remedy && !remedy.isBest && (
            <Button variant="outline" onClick={remedy.run}>
              {remedy.label}
            </Button>
          )}
          {onNavigateUp && (
            <Button variant="outline" onClick={onNavigateUp}>
              {upLabel(path)}
            </Button>
          )}
        </>
      }
      className="py-16"
    />
  );
}

/** The service's own words, with its code where they do not name it. */
function reasonOf({ message, code }: BrowserErrorStateProps['error']): string {
  if (!message) return 'The server gave no reason.';
  return code && !message.includes(code) ? `${message} (${code})` : message;
}

interface Remedy {
  label: string;
  run: () => void;
  /** Trying again would fail again without it. */
  isBest?: true;
}

function remedyFor(obstacle: Obstacle, endpointUrl: string | undefined): Remedy | undefined {
  const openConnection = () => sendWindowEvent('mirelo:open-compatible-connection');
  const renewConnection = () => {
    const account = savedAccountsStore.getState().getActiveAccount();
    sendWindowEvent('mirelo:open-compatible-connection', account ? { account } : undefined);
  };
  const network = {
    label: 'TLS and proxy settings',
    run: () => openNetworkSettings(endpointUrl ? { endpoint: endpointUrl } : {}),
  };
  switch (obstacle) {
    case 'permission':
      return { label: 'Use another account', run: endpointUrl ? openConnection : () => signIn() };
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

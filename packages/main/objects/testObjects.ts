import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Client } from '@corvane/bridge/declare.ts';
import { shareRequests } from '@corvane/bridge/delivery/shares.ts';
import { browsingRequests } from '@corvane/bridge/objects/browsing.ts';
import { RequestRegistry } from '@corvane/shell/requests/registry.ts';
import { openSettingsStore } from '@corvane/shell/storage/settingsStore.ts';
import { emptySession, S3ClientManager, SessionOperationBarrier } from '../connections/index.ts';
import { registerShares, ShareRegistry } from '../delivery/index.ts';
import { clientOf } from '../testClient.ts';
import { registerObjects } from './registerObjects.ts';

const requests = { ...browsingRequests, ...shareRequests };

/** For tests: what the window has for objects, over a session with these keys. */
export interface TestObjects extends Disposable {
  api: Client<typeof requests>;
  clients: S3ClientManager;
  barrier: SessionOperationBarrier;
  /** What was pushed to the window. */
  events: unknown[][];
  signOut(): void;
}

/** For tests: signs in, to AWS as the environment names it or to a server of the user's own. */
export function signInForObjects(
  keys: { accessKeyId: string; secretAccessKey: string },
  endpoint?: string,
): TestObjects {
  const events: unknown[][] = [];
  const window = { page: { send: (...event: unknown[]) => void events.push(event) } };
  const getMainWindow = () => window;
  const clients = new S3ClientManager({
    network: { awsClientNetworkConfig: () => ({}), setActiveNetworkProfile() {} },
    cli: { createCliCredentialProvider: () => async () => keys },
    getMainWindow,
  });
  const region = 'us-east-1';
  const currentCredentials = { ...keys, region };
  clients.setCredentials(currentCredentials, 'accessKey', 'work');
  clients.setCurrentRegion(region);
  clients.setEndpointConfig(endpoint);
  const session = { ...emptySession(), currentCredentials, s3: clients.getClient() };

  const folder = mkdtempSync(join(tmpdir(), 'corvane-objects-'));
  const shares = new ShareRegistry({
    settings: (name, defaults = {}) => openSettingsStore(folder, name, { defaults }),
  });
  const identity = { accountIdentifiers: () => (session.currentCredentials ? ['work'] : []) };
  const registry = new RequestRegistry();
  const barrier = new SessionOperationBarrier();
  barrier.install(registry);
  registerObjects(registry, { session, clients, shares, identity, getMainWindow });
  registerShares(registry, { shares, identity });
  return {
    api: clientOf(registry, requests),
    clients,
    barrier,
    events,
    signOut() {
      Object.assign(session, emptySession());
      clients.reset();
    },
    [Symbol.dispose]() {
      clients.reset();
      rmSync(folder, { recursive: true });
    },
  };
}

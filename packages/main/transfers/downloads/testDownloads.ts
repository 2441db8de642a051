/*
 * Wires the download requests to a temporary folder, a scripted save dialog and a recording page,
 * so that a test can call them as a window would. The constructor makes the client manager and the
 * journal first, because the services share both, then registers the handlers and builds `api` on
 * the same registry. A test steers by setting `identity`, `chosen` and `thinking`, which are read
 * at the time of a call, and then looks at `pushed` and `proposed`. Disposing deletes the folder.
 */
import { once } from 'node:events';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Client } from '@corvane/bridge/declare.ts';
import { type DownloadProgress, downloadRequests } from '@corvane/bridge/transfers/downloads.ts';
import { RequestRegistry } from '@corvane/shell/requests/registry.ts';
import { S3ClientManager } from '../../connections/index.ts';
import { clientOf } from '../../testing/testClient.ts';
import { storesIn } from '../../testing/testStores.ts';
import { TransferJournal } from '../transfer-journal/transferJournal.ts';
import { ActiveDownloads } from './activeDownloads.ts';
import type { DownloadServices } from './downloadObject.ts';
import { registerDownloads } from './registerDownloads.ts';

/** For tests: the downloads of a running program, signed in to AWS as the environment names it. */
export class TestDownloads implements Disposable {
  readonly folder = mkdtempSync(join(tmpdir(), 'corvane-downloads-'));
  readonly downloads = new ActiveDownloads();
  readonly clients: S3ClientManager;
  readonly journal: TransferJournal;
  readonly registry = new RequestRegistry();
  readonly services: DownloadServices;
  readonly api: Omit<Client<typeof downloadRequests>, 'transferHaltDownload'>;
  /** What was pushed to the window, in order. */
  readonly pushed: DownloadProgress[] = [];
  /** Who is signed in. */
  identity = 'ada';
  /** The paths that the save dialog proposed. */
  readonly proposed: string[] = [];
  /** What the user chooses in the save dialog; nothing cancels it. */
  chosen: string | undefined;
  /** The user chooses after that. */
  thinking: Promise<void> | undefined;

  constructor(credentials: { accessKeyId: string; secretAccessKey: string }, endpoint?: string) {
    // Keeps the payload alone; the first argument is dropped, so `pushed` does not tell by which
    // name something was sent.
    const page = { send: (_: string, payload: never) => void this.pushed.push(payload) };
    this.clients = new S3ClientManager({
      network: { awsClientNetworkConfig: () => ({}), setActiveNetworkProfile() {} },
      cli: { createCliCredentialProvider: () => async () => credentials },
      getMainWindow: () => null,
    });
    const { clients } = this;
    clients.setEndpointConfig(endpoint);
    clients.setCredentials({ ...credentials, region: 'us-east-1' }, 'accessKey', 'work');
    clients.setCurrentRegion('us-east-1');
    // The journal's stores lie in the temporary folder too, so they go away with it.
    this.journal = new TransferJournal(storesIn(this.folder));
    this.services = {
      clients,
      network: { networkOptionsSnapshot: () => undefined },
      identity: {
        // Built anew at each call: when a test changes `identity` during a download, the next
        // comparison of owners sees the new one.
        currentOwner: () => ({
          identity: this.identity,
          endpoint: clients.getEndpointConfig()?.endpoint ?? 'aws',
          profileName: clients.getProfileName(),
        }),
      },
      transferJournal: this.journal,
      downloads: this.downloads,
      getMainWindow: () => null,
      shell: {
        userDataFolder: this.folder,
        dialogs: {
          showSaveDialog: async ({ defaultPath = '', signal }) => {
            // Noted before any waiting, so that a test can look at the proposal while the dialog
            // still counts as open.
            this.proposed.push(defaultPath);
            // Not every chooser can be closed before the user has decided.
            await (signal ? Promise.race([this.thinking, once(signal, 'abort')]) : this.thinking);
            // An abort outweighs a choice: even with a path in `chosen`, the answer is a cancelled
            // one once the signal has fired. Without a path it is cancelled as well.
            return this.chosen && !signal?.aborted
              ? { canceled: false, path: this.chosen }
              : { canceled: true };
          },
        },
      },
    };
    registerDownloads(this.registry, this.services);
    this.api = clientOf(this.registry, downloadRequests, page);
  }

  [Symbol.dispose](): void {
    rmSync(this.folder, { recursive: true, force: true });
  }
}

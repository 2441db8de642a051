/*
 * Registers the multi-download handlers on the request registry inherited from the base class and
 * calls them through a typed client, so a test takes the same way in as the program's own
 * requests. The window, the message box and the file manager are plain objects that write what
 * they are told into arrays, which a test reads afterwards. Answers flow the other way: a test
 * sets them beforehand, as button numbers or a chosen path.
 */
import type { Client } from '@corvane/bridge/declare.ts';
import { type MultiDownloadJob, multiDownloadRequests } from '@corvane/bridge/transfers/multiDownload.ts';
import type { MessageBoxOptions, ShellWindow } from '@corvane/shell';
import { BackgroundWork, SessionOperationBarrier } from '../../connections/index.ts';
import { clientOf } from '../../testing/testClient.ts';
import { storesIn } from '../../testing/testStores.ts';
import { sessionConnection } from '../downloads/index.ts';
import { ObjectFetcher } from '../downloads/objectFetcher.ts';
import { TestDownloads } from '../downloads/testDownloads.ts';
import { registerMultiDownloadIPCHandlers } from './registerMultiDownloads.ts';

/** For tests: a running program that also downloads many objects at once. */
export class TestMultiDownloads extends TestDownloads {
  readonly barrier = new SessionOperationBarrier();
  readonly work = new BackgroundWork();
  readonly multi: Client<typeof multiDownloadRequests>;
  /** What the window heard of jobs, in order. */
  readonly progress: MultiDownloadJob[] = [];
  /** What the user was asked, and the buttons that the user presses, one after another. */
  readonly asked: MessageBoxOptions[] = [];
  /**
   * Each question takes one number from the front. With [1] the first question is answered 1 and
   * the next one 0, since an empty list stands for button 0.
   */
  readonly presses: number[] = [];
  /** What the system's file manager has shown. */
  readonly shown: string[] = [];
  /** Happens while a chooser is open. */
  meanwhile = () => {};

  constructor(...args: ConstructorParameters<typeof TestDownloads>) {
    super(...args);
    const { services, registry } = this;
    // The channel name is dropped, so whatever is sent to the page lands in the one list.
    const page = { send: (_: string, job: never) => void this.progress.push(job) };
    const window = { page } as unknown as ShellWindow;
    this.barrier.install(registry);
    registerMultiDownloadIPCHandlers({
      ...services,
      work: this.work,
      // The fetcher gets the signal that its caller passes, so that caller can end its requests.
      openFetcher: (signal) => new ObjectFetcher({ ...sessionConnection(services), signal }),
      getMainWindow: () => window,
      shell: {
        ...storesIn(this.folder),
        requests: registry,
        system: {
          // Rejects, so that code which opens an external address unexpectedly shows up as a
          // failure.
          openExternal: () => Promise.reject(new Error('Not asked for')),
          openPath: async (path) => void this.shown.push(path),
          // The suffix tells this call from openPath, as both write to the same list.
          showItemInFolder: async (path) => void this.shown.push(`${path} in its folder`),
        },
        dialogs: {
          showSaveDialog: (options) => {
            // Runs before the inherited dialog is asked, so a change that a test makes here is in
            // place by the time a path comes back.
            this.meanwhile();
            return services.shell.dialogs.showSaveDialog(options);
          },
          showOpenDialog: async () =>
            this.chosen ? { canceled: false, paths: [this.chosen] } : { canceled: true },
          showMessageBox: async (question) => {
            this.asked.push(question);
            return { response: this.presses.shift() ?? 0 };
          },
        },
      },
    });
    this.multi = clientOf(registry, multiDownloadRequests);
  }
}

import { mkdtempSync, realpathSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { EditSession } from '@corvane/bridge/edit-in-place/editSession.ts';
import { type EditEvent, editRequests } from '@corvane/bridge/edit-in-place/requests.ts';
import type { ShellWindow } from '@corvane/shell';
import { clientOf } from '../../testing/testClient.ts';
import { TestSession } from '../../testing/testSession.ts';
import { storesIn, TestKeyring } from '../../testing/testStores.ts';
import { endThreads } from '../../testing/testThreads.ts';
import { giveKeys, testTransfers } from '../../testing/testTransfers.ts';
import { TransferJournal } from '../../transfers/index.ts';
import { createWorkbench } from '../../workbench/index.ts';
import { registerEditInPlace } from './registerEditInPlace.ts';

type Keys = ConstructorParameters<typeof TestSession>[0];

/** For tests: a program that edits objects of the bucket "photos" in place, and notices saves soon. */
export class TestEdits extends TestSession {
  readonly home: string;
  readonly #isHomeKept: boolean;
  /** The local files that were shown in their programs. */
  readonly opened: string[] = [];
  readonly workbench;
  readonly transferJournal;
  readonly transfers;
  /** What the window has for it. */
  readonly api = clientOf(this.registry, editRequests);

  /** `home` is that of an earlier program, which goes on here. It stays afterwards. */
  constructor(keys: Keys, endpoint?: string, home?: string) {
    super(keys, endpoint);
    this.#isHomeKept = home !== undefined;
    this.home = home ?? realpathSync(mkdtempSync(join(tmpdir(), 'corvane-edits-')));
    const shell = {
      ...storesIn(this.home),
      userDataFolder: this.home,
      secureStorage: new TestKeyring(),
      dialogs: {} as never,
      system: { openPath: async (path: string) => void this.opened.push(path) } as never,
    };
    this.transferJournal = new TransferJournal(shell);
    this.workbench = createWorkbench(shell, () => 'work');
    const services = { ...this, shell, getMainWindow: () => this.window as unknown as ShellWindow };
    this.transfers = testTransfers(services, keys);
    registerEditInPlace(this.registry, { ...services, transfers: this.transfers, watchPace: 0.1 });
  }

  /** Opens an object, and answers its session. */
  async open(key: string): Promise<EditSession> {
    const reply = await this.api.editInPlaceStart({ bucket: 'photos', key });
    if (!reply.success) throw new Error(reply.error);
    return reply.session;
  }

  /** How the first session stands now. */
  async now(): Promise<EditSession> {
    const { sessions } = await this.api.editInPlaceList();
    return sessions[0]!;
  }

  /** What the window was told, without what only says how far something is. */
  get told(): string[] {
    return this.events
      .filter(([channel]) => channel === 'editInPlace:event')
      .map(([, event]) => event as EditEvent)
      .filter(({ type }) => type !== 'downloading' && type !== 'changed')
      .map(({ type, message }) => (message ? `${type}: ${message}` : type));
  }

  override signIn(keys: Keys, endpoint?: string): void {
    super.signIn(keys, endpoint);
    giveKeys(this, keys);
  }

  override [Symbol.dispose](): void {
    super[Symbol.dispose]();
    void endThreads();
    if (!this.#isHomeKept) rmSync(this.home, { recursive: true, maxRetries: 3 });
  }
}

import { existsSync, readdirSync } from 'node:fs';
import { basename, join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import type { EditSession } from '@corvane/bridge/edit-in-place/editSession.ts';
import { EDIT_CONFLICT_CHOICES } from '@corvane/bridge/edit-in-place/requests.ts';
import { TestEdits } from '../../packages/main/edit-in-place/sessions/testEdits.ts';
import { idAt } from '../sync-trials/contents.ts';
import { Journal } from '../sync-trials/journal.ts';
import type { Lots } from '../sync-trials/lots.ts';
import type { Entry } from './entry.ts';
import { Typist } from './typist.ts';

interface Keys {
  accessKeyId: string;
  secretAccessKey: string;
}

export interface WriterOptions {
  lots: Lots;
  /** The keys of each sign-in. */
  keys: readonly Keys[];
  endpoint?: string | undefined;
  home: string;
  log(text: string): void;
}

export const objectKeys = ['a.md', 'docs/b.md', 'c.md'];

/** What its user has done there. */
export const journalIn = (home: string) => new Journal<Entry>(join(home, 'journal'));

/** The local files of edited objects, also of those that are open in an editor while the program does not run. */
export function localFilesIn(home: string): string[] {
  const root = join(home, 'edit-in-place');
  const folders = existsSync(root) ? readdirSync(root) : [];
  const paths = folders.flatMap((folder) => objectKeys.map((key) => join(root, folder, basename(key))));
  return paths.filter(existsSync);
}

/** A program, and the person who edits objects with it. */
export class Writer implements Disposable {
  readonly edits: TestEdits;
  readonly journal: Journal<Entry>;
  readonly #options: WriterOptions;
  readonly #typist: Typist;
  /** The local files that the person has seen. */
  readonly #open = new Set<string>();

  constructor(options: WriterOptions) {
    const { home, keys, endpoint, lots } = options;
    this.#options = options;
    this.edits = new TestEdits(keys[0]!, endpoint, home);
    this.journal = journalIn(home);
    this.#typist = new Typist(this.journal, lots);
  }

  /** Does so many things, and saves texts meanwhile. */
  async work(times: number): Promise<void> {
    const { lots } = this.#options;
    for (const { localPath } of await this.sessions()) this.#open.add(localPath);
    let isWorking = true;
    const type = async () => {
      while (isWorking) {
        await sleep(lots.next() * 150);
        const paths = [...this.#open].filter(existsSync);
        if (paths.length === 0) continue;
        const path = lots.pick(paths);
        this.#log(path, (await this.#typist.save(path)) ?? 'cannot be saved');
      }
    };
    const use = async () => {
      for (let count = 0; count < times; count++) {
        await this.#act();
        await sleep(lots.next() * 200);
      }
      isWorking = false;
    };
    await Promise.all([type(), use()]);
  }

  async sessions(): Promise<EditSession[]> {
    return (await this.edits.api.editInPlaceList()).sessions;
  }

  /** The edit sessions that who is signed in now may go on with. */
  async ownSessions(): Promise<EditSession[]> {
    const identity = this.edits.identity.currentOwner()?.identity;
    return (await this.sessions()).filter((session) => session.identity === identity);
  }

  async #act(): Promise<void> {
    const { lots } = this.#options;
    const sessions = await this.sessions();
    const session = sessions.length > 0 ? lots.pick(sessions) : undefined;
    const action = lots.weigh<() => unknown>([
      [4, () => this.#start(lots.pick(objectKeys))],
      [2, () => session && this.#stop(session)],
      [4, () => session && this.goOn(session)],
      [1, () => this.signIn(lots.pick([0, 0, 1]))],
      [0.5, () => this.#signInAgain()],
    ]);
    await action();
  }

  async #start(key: string): Promise<void> {
    const reply = await this.edits.api.editInPlaceStart({ bucket: 'photos', key });
    if (!reply.success) return this.#log(key, `is not opened: ${reply.code} ${reply.error}`);
    const { localPath: path } = reply.session;
    this.#log(path, `is opened from ${key}`);
    this.#open.add(path);
  }

  async #stop({ id, localPath: path }: EditSession): Promise<void> {
    const mode = this.#options.lots.pick([undefined, 'upload-first', 'discard'] as const);
    this.#log(path, `is to be stopped: ${mode}`);
    const giveUp = () => mode === 'discard' && this.journal.add({ path, gaveUp: true });
    giveUp();
    const reply = await this.edits.api.editInPlaceStop({ sessionId: id, mode });
    giveUp();
    this.#log(path, `${mode}: ${describe(reply)}`);
  }

  /** Does what the session waits for, if anything. */
  async goOn(session: EditSession): Promise<void> {
    const { id, localPath: path, status } = session;
    if (status === 'conflict') return await this.#resolve(session);
    if (status !== 'paused' && status !== 'error') return;
    const reply = await this.edits.api.editInPlaceResume({ sessionId: id });
    this.#log(path, `is resumed: ${describe(reply)}`);
  }

  async #resolve({ id, localPath: path, conflict }: EditSession): Promise<void> {
    const { lots } = this.#options;
    const choice = lots.pick(EDIT_CONFLICT_CHOICES);
    this.#log(path, `is in conflict: ${choice}`);
    const given = choice === 'keep-theirs' && existsSync(path) && idAt(path);
    if (given) this.journal.add({ path, gaveUp: given });
    if (choice === 'overwrite') this.journal.add({ path, agrees: conflict!.remoteEtag ?? 'deleted' });
    const resolve = () => this.edits.api.editInPlaceResolveConflict({ sessionId: id, choice });
    // Some click twice.
    const replies = await Promise.all(lots.isDrawn(0.2) ? [resolve(), resolve()] : [resolve()]);
    if (given && !replies.some(({ success }) => success)) this.journal.add({ path, keeps: given });
    for (const reply of replies) this.#log(path, `${choice}: ${describe(reply)}`);
  }

  signIn(index: number): void {
    const { keys, endpoint, log } = this.#options;
    log(`Sign-in ${index}`);
    this.edits.signIn(keys[index]!, endpoint);
  }

  async #signInAgain(): Promise<void> {
    const { log } = this.#options;
    log(`Logout: ${describe(await this.edits.logOut())}`);
    this.signIn(0);
    await this.resume();
  }

  /** What a sign-in does for background work. */
  async resume(): Promise<void> {
    const user = { authMode: 'accessKey', credentials: {} as never, email: null } as const;
    await this.edits.work.resume(user, () => true);
  }

  #log(path: string, text: string): void {
    this.#options.log(`${path.slice(-45)} ${text}`);
  }

  [Symbol.dispose](): void {
    this.edits[Symbol.dispose]();
  }
}

function describe(reply: { success: boolean; code?: string | undefined; error?: string }): string {
  return reply.success ? 'done' : `${reply.code} ${reply.error}`;
}

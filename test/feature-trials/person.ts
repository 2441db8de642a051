import { mkdirSync } from 'node:fs';
import { basename, join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import type { MessageBoxOptions } from '@corvane/shell';
import { Journal } from '../sync-trials/journal.ts';
import type { Lots } from '../sync-trials/lots.ts';
import { type Entry, Ledger } from './ledger.ts';
import { bucket, type FoundText, Places, type Storage } from './places.ts';
import { type Api, startProgram } from './program.ts';

export const folders = ['one/', 'two/'];
export const names = ['a.txt', 'b.md', 'dir/a.txt', 'dir/c.txt'];

export interface PersonOptions {
  home: string;
  storages: readonly Storage[];
  lots: Lots;
  log(text: string): void;
}

export const journalIn = (home: string) => new Journal<Entry>(join(home, 'journal'));
export const ownFolderIn = (home: string) => join(home, 'papers');

/** Somebody who uses the program, and remembers what they have written and given up. */
export class Person {
  api!: Api;
  readonly lots: Lots;
  readonly log: (text: string) => void;
  readonly ledger: Ledger;
  readonly places: Places;
  readonly home: string;
  /** Local folders with the person's own files: the first one is synced. */
  readonly desks: readonly string[];
  readonly #storages: readonly Storage[];
  /** Who is signed in. */
  storage: Storage;
  readonly #born = Date.now().toString(36);
  #count = 0;

  constructor({ home, storages, lots, log }: PersonOptions) {
    this.home = home;
    this.lots = lots;
    this.log = log;
    this.#storages = storages;
    this.storage = storages[0]!;
    const folder = ownFolderIn(home);
    this.desks = ['synced/', 'desk/'].map((name) => join(folder, name));
    for (const desk of this.desks) mkdirSync(desk, { recursive: true });
    this.places = new Places(storages, folder);
    this.ledger = new Ledger(journalIn(home), this.places);
  }

  /** Starts the program, and signs in. */
  async start(): Promise<void> {
    this.ledger.spareDeletions();
    this.api = await startProgram(this.home, {
      showMessageBox: async (question) => ({
        response: await this.#answer(question),
        checkboxChecked: false,
      }),
      showOpenDialog: async () => ({ canceled: false, paths: [this.lots.pick(this.desks)] }),
      showSaveDialog: async () => ({ canceled: false, path: await this.#chooseFile() }),
    });
    await this.api.secureStoreSaveAccounts(
      this.#storages.map(({ name, keys, endpoint }) => ({
        ...{ id: name, label: name, authMethod: 'accessKey', region: 'us-east-1', ...keys },
        ...(name === 'there' && { endpointUrl: endpoint, forcePathStyle: true }),
      })),
    );
    this.log(await this.signIn('here'));
  }

  async signIn(name: Storage['name']): Promise<string> {
    const reply = await this.api.secureStoreActivateAccount(name);
    if (reply.success) this.storage = this.#storages.find((storage) => storage.name === name)!;
    return `signs in ${name}: ${describe(reply)}`;
  }

  /** The place of a key where the person is signed in. */
  at(key: string, name = this.storage.name): string {
    return `${name}:${key}`;
  }

  newId(): string {
    return `mine-${this.#born}-${++this.#count}`;
  }

  /** Uploads ask whether to replace what is there. */
  async #answer({ message, detail = '', buttons = [] }: MessageBoxOptions): Promise<number> {
    const choice = this.lots.pick(buttons);
    this.log(`asked “${message} ${detail}”: ${choice}`);
    if (choice === 'Replace') {
      const [, prefix = ''] = new RegExp(`in ${bucket}/(\\S*) already`).exec(message) ?? [];
      const isNamed = (name: string) => message.includes(`“${name}”`) || detail.split('\n').includes(name);
      const taken = new Set(names.filter(isNamed).map((name) => this.at(prefix + name)));
      await this.ledger.giveUp(({ at }) => taken.has(at));
    }
    return buttons.indexOf(choice);
  }

  async #chooseFile(): Promise<string> {
    const path = join(this.lots.pick(this.desks), basename(this.lots.pick(names)));
    // The dialog asks before a file is replaced.
    await this.ledger.giveUp(({ at }) => at === path);
    return path;
  }

  async pause(longest: number): Promise<void> {
    await sleep(this.lots.next() * longest);
  }

  pickFolder(): string {
    return this.lots.pick([...folders, ...folders, 'one/dir/', 'two/new/']);
  }
}

export const isIn =
  (...places: string[]) =>
  ({ at }: FoundText) =>
    places.some((place) => at === place || (place.endsWith('/') && at.startsWith(place)));

export function describe(reply: object): string {
  const { success, ok, code, error } = reply as Partial<Record<string, unknown>>;
  return success || ok ? 'done' : `${code ?? ''} ${error ?? ''}`;
}

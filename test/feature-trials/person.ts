import { mkdirSync, writeFileSync } from 'node:fs';
import { basename, join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import type { CrossProfileLocation } from '@corvane/bridge/cross-profile/transferJob.ts';
import type { Answer } from '@corvane/bridge/failure.ts';
import type { OpenVault } from '@corvane/bridge/vault/requests.ts';
import type { MessageBoxOptions } from '@corvane/shell';
import type { TestDrives } from '../../packages/main/native-drive/testDrives.ts';
import { contentOf } from '../sync-trials/contents.ts';
import { Journal } from '../sync-trials/journal.ts';
import type { Lots } from '../sync-trials/lots.ts';
import { type Entry, Ledger, lies } from './ledger.ts';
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

/** It lies beside the home: there is always room for it. */
export const journalOf = (home: string) => new Journal<Entry>(`${home}.journal`);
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
  readonly storages: readonly Storage[];
  /** Who is signed in. */
  storage: Storage;
  /** The encrypted vault that is open in the window. */
  vault: Promise<Answer<OpenVault>> | undefined;
  /** The bucket as a drive of the operating system. */
  drive: TestDrives | undefined;
  readonly #born = Date.now().toString(36);
  #count = 0;

  constructor({ home, storages, lots, log }: PersonOptions) {
    this.home = home;
    this.lots = lots;
    this.log = log;
    this.storages = storages;
    this.storage = storages[0]!;
    const folder = ownFolderIn(home);
    this.desks = ['synced/', 'desk/'].map((name) => join(folder, name));
    for (const desk of this.desks) mkdirSync(desk, { recursive: true });
    this.places = new Places(storages, folder);
    this.ledger = new Ledger(journalOf(home), this.places);
  }

  /** Starts the program, and signs in. */
  async start(): Promise<void> {
    this.ledger.spareDeletions();
    this.api = await startProgram(this.home, {
      showMessageBox: async (question) => ({
        response: await this.#answer(question),
        checkboxChecked: false,
      }),
      showOpenDialog: async ({ select }) => ({
        canceled: false,
        paths: [select === 'file' ? this.#writeForVault() : this.lots.pick(this.desks)],
      }),
      showSaveDialog: async ({ defaultPath = '' }) => ({
        canceled: false,
        path: await this.#chooseFile(basename(defaultPath)),
      }),
    });
    await this.api.secureStoreSaveAccounts(
      this.storages.map(({ name, keys, endpoint }) => ({
        ...{ id: name, label: name, authMethod: 'accessKey', region: 'us-east-1', ...keys },
        ...(name === 'there' && { endpointUrl: endpoint, forcePathStyle: true }),
      })),
    );
    await this.signIn('here');
  }

  /** Tries until the network lets them in. */
  async signIn(name: Storage['name']): Promise<void> {
    let isIn = false;
    while (!isIn) {
      const reply = await this.api.secureStoreActivateAccount(name);
      isIn = reply.success;
      this.log(`signs in ${name}: ${describe(reply)}`);
      if (!isIn) await this.pause(300);
    }
    this.storage = this.storages.find((storage) => storage.name === name)!;
    this.vault = undefined;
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

  async #chooseFile(proposed: string): Promise<string> {
    // Only files of a vault are named so.
    if (proposed.startsWith('mine-')) return join(this.home, `${proposed}-${this.newId()}`);
    const path = join(this.lots.pick(this.desks), basename(this.lots.pick(names)));
    // The dialog asks before a file is replaced.
    await this.ledger.giveUp(({ at }) => at === path);
    return path;
  }

  /** A new file, whose name tells what is to come out of the vault again. */
  #writeForVault(): string {
    const id = this.newId();
    const folder = join(this.home, 'for the vault');
    mkdirSync(folder, { recursive: true });
    writeFileSync(join(folder, id), contentOf(id));
    return join(folder, id);
  }

  async pause(longest: number): Promise<void> {
    await sleep(this.lots.next() * longest);
  }

  /** A folder that may be there or not, outside of another one if that is given. */
  pickFolder(other?: string): string {
    const some = [...folders, ...folders, 'one/dir/', 'two/new/'];
    return this.lots.pick(other ? some.filter((folder) => !folder.startsWith(other)) : some);
  }

  /** A folder with something in it, and another one, which may be at the other account. */
  async pickRoute(): Promise<[CrossProfileLocation, CrossProfileLocation]> {
    const [from, to] = [0, 1].map(() => this.lots.pick(this.storages).name) as [
      Storage['name'],
      Storage['name'],
    ];
    const prefix = await this.pickFullFolder(from);
    return [
      { accountId: from, bucket, prefix },
      { accountId: to, bucket, prefix: this.pickFolder(from === to ? prefix : undefined) },
    ];
  }

  /** The key of an object that was there a moment ago. */
  async pickKey(name = this.storage.name): Promise<string> {
    const found = (await this.ledger.see()).filter(({ at }) => at.startsWith(`${name}:`));
    return found.length > 0 ? this.lots.pick(found).at.slice(name.length + 1) : `one/${names[0]}`;
  }

  /** A folder that held something a moment ago. */
  async pickFullFolder(name?: Storage['name']): Promise<string> {
    const parts = (await this.pickKey(name)).split('/');
    const depth = 1 + Math.floor(this.lots.next() * (parts.length - 1));
    return `${parts.slice(0, depth).join('/')}/`;
  }
}

export const placeOf = ({ accountId, prefix = '' }: CrossProfileLocation) => `${accountId}:${prefix}`;

export const isIn =
  (...places: string[]) =>
  ({ at }: FoundText) =>
    places.some((place) => lies(at, place));

export function describe(reply: object): string {
  const { success, ok, code, error } = reply as Partial<Record<string, unknown>>;
  return success || ok ? 'done' : `${code ?? ''} ${error ?? ''}`;
}

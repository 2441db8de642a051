import { createHash } from 'node:crypto';
import { globSync, renameSync } from 'node:fs';
import { rm } from 'node:fs/promises';
import { dirname, join, resolve } from 'node:path';
import type { Owner } from '@corvane/bridge/connections/owner.ts';
import type { Shell } from '@corvane/shell';
import { isSameOwner } from '../../connections/index.ts';
import { hasCode } from '../../errors/awsErrors.ts';
import type { UrlSpoolRecord, UrlSpoolRecords } from './spoolRecord.ts';
import { UrlSpoolVault } from './urlSpoolVault.ts';
import { isSpoolRecord } from './validSpoolRecord.ts';

/** Opens the records of uploads from the web. Nothing else writes to their file. */
export function openUrlSpoolRecords(
  shell: Pick<Shell, 'secureStorage' | 'settings' | 'userDataFolder'>,
): UrlSpoolRecords {
  return new StoredSpoolRecords(shell);
}

class StoredSpoolRecords implements UrlSpoolRecords {
  readonly #shell: Parameters<typeof openUrlSpoolRecords>[0];
  readonly #folder: string;
  #opened: UrlSpoolVault | undefined;
  #records: readonly UrlSpoolRecord[] = [];
  #isTidy = false;

  constructor(shell: Parameters<typeof openUrlSpoolRecords>[0]) {
    this.#shell = shell;
    this.#folder = resolve(shell.userDataFolder, 'url-upload-spool');
  }

  find(place: { bucketName: string; s3Key: string }, owner: Owner): UrlSpoolRecord | undefined {
    return structuredClone(this.#read().find((record) => isOfPlace(record, place, owner)));
  }

  get(id: string): UrlSpoolRecord | undefined {
    return structuredClone(this.#read().find((record) => record.id === id));
  }

  list(): UrlSpoolRecord[] {
    return structuredClone([...this.#read()]);
  }

  listIfUnlocked(): UrlSpoolRecord[] | undefined {
    const records = this.list();
    return this.#vault.isRead ? records : undefined;
  }

  save(record: UrlSpoolRecord): void {
    this.#write(withRecord(this.#read(), structuredClone(record)));
  }

  markTerminal(id: string, status: 'completed' | 'canceled'): void {
    const record = this.get(id);
    if (record) this.save({ ...record, status, updatedAt: new Date().toISOString() });
  }

  remove(id: string): void {
    const records = this.#read();
    removeSpool(this.spoolPathOf(id));
    if (records.some((record) => record.id === id)) this.#write(records.filter((record) => record.id !== id));
  }

  removeLost(): void {
    if (!this.listIfUnlocked() || this.#vault.isComplete) return;
    this.#vault.write([...this.#records], []);
    this.#removeLeftSpools();
  }

  spoolPathOf(id: string): string {
    return join(this.#folder, `${createHash('sha256').update(id).digest('hex')}.spool`);
  }

  isSpoolPath(path: string): boolean {
    const records = this.#read();
    return this.#vault.isComplete
      ? records.some(({ id }) => this.spoolPathOf(id) === resolve(path))
      : dirname(resolve(path)) === this.#folder;
  }

  get #vault(): UrlSpoolVault {
    this.#opened ??= new UrlSpoolVault(this.#shell);
    return this.#opened;
  }

  /** All records that can be read by now. Of two for one object the newer one counts. */
  #read(): readonly UrlSpoolRecord[] {
    const more = this.#vault.readMore().filter(isSpoolRecord);
    if (more.length > 0) {
      const all = [...this.#records, ...more].sort(byTime);
      this.#replace(all.reduce<readonly UrlSpoolRecord[]>(withRecord, []), all);
    }
    if (!this.#isTidy && this.#vault.isComplete) this.#removeLeftSpools();
    return this.#records;
  }

  #write(records: readonly UrlSpoolRecord[]): void {
    this.#vault.write([...records]);
    this.#replace(records);
  }

  /** Takes these records for those of before, whose spools go unless they are still named. */
  #replace(records: readonly UrlSpoolRecord[], before = this.#records): void {
    this.#records = records;
    const ids = new Set(records.map(({ id }) => id));
    for (const { id } of before) if (!ids.has(id)) void discard(this.spoolPathOf(id));
  }

  /** Nobody goes on with a spool that no record names, as when the vault was deleted. */
  #removeLeftSpools(): void {
    this.#isTidy = true;
    const named = new Set(this.#records.map(({ id }) => this.spoolPathOf(id)));
    for (const name of globSync('*.spool*', { cwd: this.#folder })) {
      const path = join(this.#folder, name);
      if (!named.has(path)) void discard(path);
    }
  }
}

function isOfPlace(
  record: UrlSpoolRecord,
  { bucketName, s3Key }: { bucketName: string; s3Key: string },
  owner: Owner,
): boolean {
  return record.s3Key === s3Key && record.bucketName === bucketName && isSameOwner(record, owner);
}

const byTime = (a: UrlSpoolRecord, b: UrlSpoolRecord) =>
  Number(a.updatedAt > b.updatedAt) - Number(a.updatedAt < b.updatedAt);

/** The records with this one, in the place of any other for the owner's same object. */
function withRecord(records: readonly UrlSpoolRecord[], record: UrlSpoolRecord): readonly UrlSpoolRecord[] {
  return [...records.filter((other) => other.id !== record.id && !isOfPlace(other, record, record)), record];
}

/** The file is gone from its place when this returns, and fails to go while others use it. */
function removeSpool(path: string): void {
  const aside = `${path}.removed`;
  try {
    renameSync(path, aside);
  } catch (error) {
    if (hasCode(error, 'ENOENT')) return;
    throw error;
  }
  void discard(aside);
}

/** Gives the space back, for which a large file needs seconds. What cannot be removed now is at the next start. */
async function discard(path: string): Promise<void> {
  try {
    await rm(path, { force: true });
  } catch (error) {
    console.warn('[urlSpoolRecords] A spool that nobody needs is still there', error);
  }
}

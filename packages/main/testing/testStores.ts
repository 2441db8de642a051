import { join } from 'node:path';
import type { Shell } from '@corvane/shell';
import { RecordFile } from '@corvane/shell/storage/recordFile.ts';
import { openSettingsStore } from '@corvane/shell/storage/settingsStore.ts';

/** For tests: the settings and records of a program whose user-data folder this is. */
export function storesIn(folder: string): Pick<Shell, 'settings' | 'records'> {
  return {
    settings: (name, defaults = {}) => openSettingsStore(folder, name, { defaults }),
    records: (name) => new RecordFile(join(folder, `${name}.ndjson`)),
  };
}

/** For tests: secure storage whose keyring can be locked, opened by the user, or changed for another one. */
export class TestKeyring {
  key = 'key';
  isOpen = true;
  #answer = () => {};
  #answered = new Promise<void>((resolve) => {
    this.#answer = resolve;
  });

  open() {
    this.isOpen = true;
    this.#answer();
  }

  status = () =>
    this.isOpen
      ? { available: true, persistence: 'os-protected' as const, backend: 'test' }
      : { available: false, persistence: 'session-only' as const, backend: 'unavailable', reason: 'Locked.' };
  encrypt = (text: string) => {
    if (!this.isOpen) throw new Error('Locked.');
    return Buffer.from(`${this.key}:${Buffer.from(text).toString('hex')}`);
  };
  decrypt = (bytes: Buffer) => {
    const [key, text = ''] = String(bytes).split(':');
    if (!this.isOpen || key !== this.key) throw new Error('Locked, or another key.');
    return Buffer.from(text, 'hex').toString();
  };
  unlock = async () => {
    if (!this.isOpen) await this.#answered;
    return this.isOpen;
  };
}

import { renameSync } from 'node:fs';
import type { Shell } from '@corvane/shell';
import { DamagedStoreError, type SettingsStore } from '@corvane/shell/storage/settingsStore.ts';

/** A settings store that is opened at its first use, so that a damaged file fails the call and not the start. */
export class StoreFile<Values extends Record<string, unknown>> {
  readonly #open: () => SettingsStore<Values>;
  #store: SettingsStore<Values> | undefined;

  constructor({ settings }: Pick<Shell, 'settings'>, name: string, defaults: Partial<Values>) {
    this.#open = () => settings(name, defaults);
  }

  /** The store, for those who need what is in it. */
  get store(): SettingsStore<Values> {
    this.#store ??= this.#open();
    return this.#store;
  }

  /** The store, for those who replace all that is in it: a damaged file is put aside and an empty one opened. */
  get replaceable(): SettingsStore<Values> {
    try {
      return this.store;
    } catch (error) {
      if (!(error instanceof DamagedStoreError)) throw error;
      const aside = `${error.path}.${Date.now()}.damaged`;
      renameSync(error.path, aside);
      console.warn(`${error.message} It is kept as ${aside}`);
      return this.store;
    }
  }
}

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

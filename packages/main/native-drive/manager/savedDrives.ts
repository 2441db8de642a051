/*
 * Keeps the list of drives in the settings store and checks it when reading it back. Reading drops
 * entries without a well-formed id or one of the required texts and completes the rest; writing
 * replaces the whole list.
 */
import type { DriveConfig } from '@corvane/bridge/native-drive/drive.ts';
import type { Shell } from '@corvane/shell';
import { StoreFile } from '../../disk/storeFile.ts';
import { isRecord } from '../../requests/isRecord.ts';
import { normalizeDrivePrefix } from '../items/itemIds.ts';

/** The drives that come back at each start. */
export class SavedDrives {
  readonly #file: StoreFile<{ drives: unknown }>;

  constructor(shell: Pick<Shell, 'settings'>) {
    this.#file = new StoreFile(shell, 'native-drives', {});
  }

  read(): DriveConfig[] {
    const stored = this.#file.store.get('drives');
    return Array.isArray(stored) ? stored.filter(isDrive).map(complete) : [];
  }

  write(drives: readonly DriveConfig[]): void {
    this.#file.store.set('drives', [...drives]);
  }
}

function isDrive(entry: unknown): entry is DriveConfig {
  if (!isRecord(entry) || !/^[0-9a-f-]{36}$/.test(String(entry.id))) return false;
  return ['bucket', 'identity', 'region', 'displayName'].every((name) => typeof entry[name] === 'string');
}

/**
 * Only a stored false leaves a drive writable, so a missing or odd readOnly value ends up as
 * read-only.
 */
const complete = (drive: DriveConfig): DriveConfig => ({
  ...drive,
  prefix: normalizeDrivePrefix(drive.prefix),
  readOnly: drive.readOnly !== false,
  itemCapabilities: drive.itemCapabilities ?? 1,
});

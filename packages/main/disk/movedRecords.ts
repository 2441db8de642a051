import type { Shell } from '@corvane/shell';
import type { RecordFile } from '@corvane/shell/storage/recordFile.ts';
import type { SettingsStore } from '@corvane/shell/storage/settingsStore.ts';
import { isRecord } from '../requests/isRecord.ts';

/** Where earlier versions kept records: as a list in a settings store, the newest first. */
export interface FormerPlace<Values extends object> {
  getStore(): SettingsStore<Values>;
  key: keyof Values;
}

/**
 * Opens records at their first use. What is still in the former place moves over first: whatever ends the program on the
 * way, nothing is lost or there twice.
 */
export function openMovedRecords<Row extends { id: string }, Values extends object>(
  shell: Pick<Shell, 'records'>,
  name: string,
  { getStore, key }: FormerPlace<Values>,
): () => RecordFile<Row> {
  let records: RecordFile<Row> | undefined;
  return () => {
    records ??= shell.records<Row>(name);
    const store = getStore();
    if (!store.has(key)) return records;
    const list: unknown = store.get(key);
    const rows = Array.isArray(list) ? list.filter((row) => isRecord(row) && typeof row.id === 'string') : [];
    records.save(rows.reverse());
    records.flush();
    store.delete(key);
    return records;
  };
}

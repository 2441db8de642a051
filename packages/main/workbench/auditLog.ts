import { randomBytes } from 'node:crypto';
import type { RecordFile } from '@corvane/shell/storage/recordFile.ts';

export interface AuditEntry {
  id: string;
  timestamp: string;
  profile: string;
  operation: string;
  /** What was changed: a bucket, a key, or the request's channel where neither is known. */
  resource: string;
  status: 'success' | 'failed' | 'blocked';
  detail?: string | undefined;
}

const kept = 10_000;

/** The local record of what was changed at AWS. */
export class AuditLog {
  readonly #getRecords: () => RecordFile<AuditEntry>;
  /** What cannot be written now goes along with the next entry. */
  #unwritten: AuditEntry[] = [];

  constructor(getRecords: () => RecordFile<AuditEntry>) {
    this.#getRecords = getRecords;
  }

  /** The newest first. */
  list(): AuditEntry[] {
    return [...this.#getRecords().list(), ...this.#unwritten].reverse();
  }

  /** Adds an entry. Whoever made the change does not fail when that cannot be written. */
  append(entry: Omit<AuditEntry, 'id' | 'timestamp'>): void {
    const now = new Date();
    const id = `${now.getTime()}-${randomBytes(5).readUIntBE(0, 5).toString(36).padStart(7, '0').slice(-7)}`;
    this.#unwritten = [...this.#unwritten, { id, timestamp: now.toISOString(), ...entry }].slice(-kept);
    try {
      const records = this.#getRecords();
      records.save(this.#unwritten);
      this.#unwritten = [];
      records.remove(records.ids().take(Math.max(0, records.size - kept)));
    } catch (error) {
      console.error('[Workbench] The audit log could not be written:', error);
    }
  }
}

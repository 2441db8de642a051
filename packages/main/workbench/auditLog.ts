import { randomBytes } from 'node:crypto';
import { redactSecrets, safeTruncate } from '@corvane/bridge/app/redaction/index.ts';
import type { AuditEntry } from '@corvane/bridge/workbench/audit.ts';
import type { RecordFile } from '@corvane/shell/storage/recordFile.ts';

const kept = 10_000;
/** Of a detail, which can be all that a program has printed. */
const longestDetail = { lines: 5, characters: 1000 };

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
    const detail = entry.detail && beginningOf(entry.detail);
    const written = { id, timestamp: now.toISOString(), ...entry, ...(detail && { detail }) };
    this.#unwritten = [...this.#unwritten, written].slice(-kept);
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

/** The first lines, without secrets. */
function beginningOf(detail: string): string {
  const { lines, characters } = longestDetail;
  const first = safeTruncate(detail.trim(), 10 * characters)
    .split('\n', lines)
    .join('\n');
  return safeTruncate(redactSecrets(first), characters, '…');
}

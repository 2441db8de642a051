import { randomBytes } from 'node:crypto';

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

/** Where the log is kept. */
export interface AuditStore {
  read(): AuditEntry[];
  write(entries: AuditEntry[]): void;
}

const kept = 10_000;
const writeDelay = 200;

/** The local record of what was changed at AWS, newest first. */
export class AuditLog {
  readonly #store: AuditStore;
  #entries: AuditEntry[] | undefined;
  #waiting: ReturnType<typeof setTimeout> | undefined;

  constructor(store: AuditStore) {
    this.#store = store;
  }

  list(): readonly AuditEntry[] {
    this.#entries ??= this.#store.read();
    return this.#entries;
  }

  /** Adds an entry. The file follows shortly after, so that many changes at once are written together. */
  append(entry: Omit<AuditEntry, 'id' | 'timestamp'>): void {
    const now = new Date();
    const id = `${now.getTime()}-${randomBytes(5).readUIntBE(0, 5).toString(36).padStart(7, '0').slice(-7)}`;
    this.#entries = [{ id, timestamp: now.toISOString(), ...entry }, ...this.list()].slice(0, kept);
    this.#waiting ??= setTimeout(() => this.flush(), writeDelay);
  }

  /** Writes what is not on disk yet. What cannot be written now goes along with the next entry. */
  flush(): void {
    if (this.#waiting === undefined) return;
    clearTimeout(this.#waiting);
    this.#waiting = undefined;
    try {
      this.#store.write([...this.list()]);
    } catch (error) {
      console.error('[Workbench] The audit log could not be written:', error);
    }
  }
}

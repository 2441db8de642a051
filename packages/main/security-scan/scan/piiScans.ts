import type { Owner } from '@corvane/bridge/connections/owner.ts';
import { securityScanEvents } from '@corvane/bridge/security-scan/requests.ts';
import type { PiiScan, PiiScanOptions } from '@corvane/bridge/security-scan/scans.ts';
import type { Page } from '@corvane/shell';
import {
  type BackgroundOwner,
  isSameOwner,
  type LastingSignIn,
  lastingClient,
  type RunningWork,
} from '../../connections/index.ts';
import { push } from '../../requests/bridge.ts';
import { newId } from '../../requests/newId.ts';
import { AnsweringThread } from '../../threads/answeringThread.ts';
import type { PiiScannerDb } from '../database/piiScannerDb.ts';
import { signedInOwner } from '../signedInOwner.ts';
import type { detectorAnswers } from './detectorThread.ts';
import { runScan, type ScanNews } from './runScan.ts';
import { readScanOptions } from './scanOptions.ts';

export interface ScanServices extends LastingSignIn {
  db: PiiScannerDb;
  getMainWindow(): { page: Pick<Page, 'send'> } | null;
}

interface PiiScanRequest {
  bucket: string;
  region: string;
  options?: Partial<PiiScanOptions> | undefined;
}

interface RunningScan {
  runId: string;
  owner: Owner;
  abort: AbortController;
  ended: Promise<void>;
}

/** The scans that run, one for each bucket at most. */
export class PiiScans implements BackgroundOwner {
  readonly name = 'security scans';
  readonly #services: ScanServices;
  /** By their buckets. */
  readonly #running = new Map<string, RunningScan>();
  /** The window and all else go on while a text is looked through. */
  readonly #detectors = new AnsweringThread<typeof detectorAnswers>(
    new URL('./detectorThread.ts', import.meta.url),
  );

  constructor(services: ScanServices) {
    this.#services = services;
  }

  /** Begins a scan and answers its id at once. Fails with "alreadyRunning" while the bucket is being scanned. */
  start({ bucket, region, options: asked }: PiiScanRequest): string {
    if (this.#running.has(bucket)) throw new Error('alreadyRunning');
    const { db, identity, getMainWindow } = this.#services;
    const owner = signedInOwner(identity);
    const options = readScanOptions(asked);
    const id = newId('pii');
    const abort = new AbortController();
    const { signal } = abort;
    let last: ScanNews = { phase: 'starting' };
    const tell = (news: ScanNews) => {
      last = news;
      push(getMainWindow()?.page, securityScanEvents.onPiiProgress, { runId: id, bucket, ...news });
    };
    const onWaiting = (message?: string) => message && tell({ ...last, message });
    const client = lastingClient(this.#services, { signal, onWaiting });
    db.startScan({ id, server: owner.endpoint, bucket, region, options });
    const ended = runScan({
      run: { id, bucket },
      options,
      db,
      client,
      signal,
      tell,
      examine: (content) =>
        this.#detectors.ask(
          'examineContent',
          { content, includeLowSeverity: options.includeLowSeverity },
          { signal },
        ),
    })
      .catch((error) => console.error('[piiScanner] failed to record scan outcome:', error))
      .finally(() => this.#running.delete(bucket));
    this.#running.set(bucket, { runId: id, owner, abort, ended });
    return id;
  }

  /** False when it does not run. */
  cancel(bucket: string): boolean {
    const scan = this.#running.get(bucket);
    scan?.abort.abort(new Error(''));
    return scan !== undefined;
  }

  isRunning(bucket: string): boolean {
    return this.#running.has(bucket);
  }

  /** The newest first. One whose end could not be recorded is told, and kept, as failed. */
  list(server: string, bucket: string, limit?: number): PiiScan[] {
    const { db } = this.#services;
    return db.listScans(server, bucket, limit).map((scan) => {
      if (scan.status !== 'running' || this.#running.get(bucket)?.runId === scan.id) return scan;
      const error = 'Scan interrupted. Start a new scan to retry.';
      db.finishScan(scan.id, 'failed', { ...scan, error });
      return { ...scan, status: 'failed', error };
    });
  }

  /** Returns when all have ended, and recorded that. */
  readonly stop = (): Promise<void> => this.#stopAll('You signed out during the scan.');

  readonly suspend = async (): Promise<void> => {
    await this.#stopAll('Corvane was closed during the scan.');
    await this.#detectors.end();
  };

  isActive(): boolean {
    return this.#running.size > 0;
  }

  /** Nobody else's sign-in goes on with one. */
  onIdentityChanged(): void {
    const current = this.#services.identity.currentOwner();
    for (const { owner, abort } of this.#running.values())
      if (!isSameOwner(owner, current))
        abort.abort(new Error('You went to another account during the scan.'));
  }

  describeWork(): RunningWork | undefined {
    if (!this.isActive()) return undefined;
    const outcome = 'A security scan that is ended keeps what it has found so far, and has to begin anew.';
    return { phrase: 'security scans', rank: 7, outcome, ifLeft: outcome };
  }

  async #stopAll(reason: string): Promise<void> {
    const all = [...this.#running.values()];
    for (const { abort } of all) abort.abort(new Error(reason));
    await Promise.all(all.map(({ ended }) => ended));
  }
}

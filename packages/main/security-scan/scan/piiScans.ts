/*
 * Starts, cancels and reads back scans that go on after their request was answered. Starting hands
 * a closure to the inherited begin, in which runScan works with a client, an abort signal and a
 * way to send news to the main window. Runs in progress are known from memory, their results from
 * the database. Reading a scan compares the two, so a row that still says running without a
 * matching run is settled as failed.
 */
import { securityScanEvents } from '@corvane/bridge/security-scan/requests.ts';
import type { PiiScan, PiiScanOptions } from '@corvane/bridge/security-scan/scans.ts';
import type { Page } from '@corvane/shell';
import {
  type BackgroundOwner,
  type LastingSignIn,
  lastingClient,
  type RunningWork,
  SignInRuns,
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
  bucket: string;
}

/** The scans that run, one for each bucket at most. */
export class PiiScans extends SignInRuns<RunningScan> implements BackgroundOwner {
  readonly name = 'security scans';
  readonly #services: ScanServices;
  /** The window and all else go on while a text is looked through. */
  readonly #detectors = new AnsweringThread<typeof detectorAnswers>(
    new URL('./detectorThread.ts', import.meta.url),
  );

  constructor(services: ScanServices) {
    super(services.identity);
    this.#services = services;
  }

  /** Begins a scan and answers its id at once. Fails with "alreadyRunning" while the bucket is being scanned. */
  start({ bucket, region, options: asked }: PiiScanRequest): string {
    if (this.isRunning(bucket)) throw new Error('alreadyRunning');
    const { db, identity, getMainWindow } = this.#services;
    // Read before the scan begins, so the row is filed under the server that was signed in to when
    // the scan was asked for.
    const server = signedInOwner(identity).endpoint;
    const options = readScanOptions(asked);
    const id = newId('pii');
    // The latest news is kept so that a waiting message can repeat its phase and counts instead of
    // resetting what the window shows.
    let last: ScanNews = { phase: 'starting' };
    const tell = (news: ScanNews) => {
      last = news;
      push(getMainWindow()?.page, securityScanEvents.onPiiProgress, { runId: id, bucket, ...news });
    };
    // An absent or empty message sends nothing.
    const onWaiting = (message?: string) => message && tell({ ...last, message });
    const scan = (signal: AbortSignal) => {
      const client = lastingClient(this.#services, { signal, onWaiting });
      db.startScan({ id, server, bucket, region, options });
      return runScan({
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
      });
    };
    // Not awaited, as the id is answered while the scan goes on. runScan records a scan's own
    // failure itself, so a rejection here means that something around it failed, such as writing
    // the outcome.
    this.begin({ runId: id, bucket }, scan).catch((error) =>
      console.error('[piiScanner] failed to record scan outcome:', error),
    );
    return id;
  }

  /** False when it does not run. */
  cancel(bucket: string): boolean {
    // True says that the end was asked for, not that the scan has stopped: nothing is awaited
    // here.
    const scan = this.#find(bucket);
    if (scan) this.end(scan);
    return scan !== undefined;
  }

  isRunning(bucket: string): boolean {
    return this.#find(bucket) !== undefined;
  }

  /** The newest first. */
  list(server: string, bucket: string, limit?: number): PiiScan[] {
    return this.#services.db.listScans(server, bucket, limit).map((scan) => this.#settle(scan));
  }

  /** Nothing once its bucket's history was cleared. */
  getTrackedPiiScan(runId: string): PiiScan | undefined {
    const scan = this.#services.db.getScan(runId);
    return scan && this.#settle(scan);
  }

  override async suspend(): Promise<void> {
    // The runs are suspended before their detector thread ends, since a scan may still be asking
    // it.
    await super.suspend();
    await this.#detectors.end();
  }

  describeWork(): RunningWork | undefined {
    if (!this.isActive()) return undefined;
    const outcome = 'A security scan that is ended keeps what it has found so far, and has to begin anew.';
    return { phrase: 'security scans', rank: 7, outcome, ifLeft: outcome };
  }

  #find(bucket: string): RunningScan | undefined {
    return this.runs.find((run) => run.bucket === bucket);
  }

  /** One whose end could not be recorded is told, and kept, as failed. */
  #settle(scan: PiiScan): PiiScan {
    // The id is compared as well as the bucket: a new scan of the same bucket must not make an
    // older, interrupted row look alive.
    if (scan.status !== 'running' || this.#find(scan.bucket)?.runId === scan.id) return scan;
    const error = 'Scan interrupted. Start a new scan to retry.';
    // Written back with the counts it had, so the next reading finds it failed and leaves it
    // alone.
    this.#services.db.finishScan(scan.id, 'failed', { ...scan, error });
    return { ...scan, status: 'failed', error };
  }
}

/*
 * Puts the security scan behind a test session, so that tests call it as the window would. The
 * constructor opens a database and a workbench in the given folder and registers the scan's
 * handlers with the session's registry, which `api` calls. `progress` picks the scan's news from
 * the session's events.
 */
import { securityScanEvents, securityScanRequests } from '@corvane/bridge/security-scan/requests.ts';
import type { PiiProgressEvent } from '@corvane/bridge/security-scan/scans.ts';
import { clientOf } from '../testing/testClient.ts';
import { TestSession } from '../testing/testSession.ts';
import { storesIn } from '../testing/testStores.ts';
import { createWorkbench, type KeptWorkbench } from '../workbench/index.ts';
import { PiiScannerDb, registerSecurityScan } from './index.ts';

/** For tests: what the window has for security scans, over a session and a folder. */
export class TestSecurityScan extends TestSession {
  readonly api = clientOf(this.registry, securityScanRequests);
  readonly db: PiiScannerDb;
  readonly workbench: KeptWorkbench;

  constructor(folder: string, ...signIn: ConstructorParameters<typeof TestSession>) {
    super(...signIn);
    this.db = new PiiScannerDb(folder);
    this.workbench = createWorkbench(storesIn(folder), () => this.session.currentProfileName);
    // The spread copies the fields as they stand now, so `db` and `workbench` must be set before.
    registerSecurityScan(this.registry, { ...this, getMainWindow: () => this.window });
  }

  /** Everything that was told of the scans so far. */
  get progress(): PiiProgressEvent[] {
    const told = this.events.filter(([channel]) => channel === securityScanEvents.onPiiProgress.channel);
    return told.map(([, progress]) => progress as PiiProgressEvent);
  }
}

import { securityScanEvents, securityScanRequests } from '@corvane/bridge/security-scan/requests.ts';
import type { PiiProgressEvent } from '@corvane/bridge/security-scan/scans.ts';
import { clientOf } from '../testing/testClient.ts';
import { TestSession } from '../testing/testSession.ts';
import { PiiScannerDb, registerSecurityScan } from './index.ts';

/** For tests: what the window has for security scans, over a session and a folder. */
export class TestSecurityScan extends TestSession {
  readonly api = clientOf(this.registry, securityScanRequests);
  readonly db: PiiScannerDb;

  constructor(folder: string, ...signIn: ConstructorParameters<typeof TestSession>) {
    super(...signIn);
    this.db = new PiiScannerDb(folder);
    registerSecurityScan(this.registry, { ...this, db: this.db, getMainWindow: () => this.window });
  }

  /** Everything that was told of the scans so far. */
  get progress(): PiiProgressEvent[] {
    const told = this.events.filter(([channel]) => channel === securityScanEvents.onPiiProgress.channel);
    return told.map(([, progress]) => progress as PiiProgressEvent);
  }
}

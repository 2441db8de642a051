/*
 * Carries one scan from its first message to its recorded end. The bucket's public access is
 * checked first, then the objects are listed, then they are sampled in parallel lanes. The lanes
 * share one set of counters, one finding log and one copy of the options, which also gathers how
 * far the scan could look. Success, failure and cancelling go through the same closing step, so
 * partial results are kept in each case and the window is told last.
 */
import type { PiiProgressEvent, PiiScan, PiiScanRecord } from '@corvane/bridge/security-scan/scans.ts';
import { inLanes } from '../../async/inLanes.ts';
import { extractAwsErrorCode } from '../../errors/awsErrors.ts';
import { messageOf } from '../../errors/messageOf.ts';
import { allowsAcls } from '../../s3/access-rights/accessRights.ts';
import type { PiiScannerDb } from '../database/piiScannerDb.ts';
import { checkBucketPublicAccess } from '../exposure/checkBucketPublicAccess.ts';
import { summarizeObjectAclChecks } from '../exposure/objectAcls.ts';
import { count, describeScan } from './describeScan.ts';
import { FindingLog } from './findingLog.ts';
import { listScannedObjects, type ScannedObject } from './listScannedObjects.ts';
import { type ScanTools, scanSingleObject } from './scanSingleObject.ts';

export type ScanNews = Omit<PiiProgressEvent, 'runId' | 'bucket'>;

interface ScanTask extends ScanTools {
  run: Pick<PiiScan, 'id' | 'bucket'>;
  options: PiiScanRecord;
  db: PiiScannerDb;
  tell(news: ScanNews): void;
}

const lanes = 6;
/** In milliseconds. */
const longestSilence = 200;

/** Does a whole scan and records how it ended. What was found until then is kept. */
export async function runScan(task: ScanTask): Promise<void> {
  const { run, db, signal, tell } = task;
  const scan = new Scan(task);
  // Findings and options are written before the status, so a scan that reads as finished already
  // has both.
  const end = (status: PiiScan['status'], error?: string) => {
    scan.findings.store();
    db.updateScanOptions(run.id, scan.record);
    db.finishScan(run.id, status, {
      totalObjectsScanned: scan.objectsScanned,
      totalFindings: scan.findings.count,
      totalBytesSampled: scan.bytesSampled,
      error,
    });
  };
  try {
    await scan.run();
    end('success');
    tell({ phase: 'done', ...scan.progress, message: scan.describe() });
  } catch (failure) {
    // Whoever stops it on the user's behalf says why.
    const [status, phase, reason, otherwise] = signal.aborted
      ? (['cancelled', 'cancelled', signal.reason, undefined] as const)
      : (['failed', 'error', failure, 'Scan failed'] as const);
    // A cancelled scan may have no message, and then keeps neither error nor error code. A failed
    // one without a message falls back to "Scan failed".
    const error = messageOf(reason) || otherwise;
    if (error) scan.record.errorCode = extractAwsErrorCode(reason);
    // The window hears of the end even when recording it fails; that second error still leaves
    // runScan for its caller.
    try {
      end(status, error);
    } finally {
      tell({ phase, ...scan.progress, error });
    }
  }
}

class Scan {
  readonly #task: ScanTask;
  readonly findings: FindingLog;
  /** How it was to look, and how far it could. */
  readonly record: PiiScanRecord;
  objectsScanned = 0;
  bytesSampled = 0;
  #objectsTotal = 0;
  #bucketFindings = 0;
  #toldAt = 0;

  constructor(task: ScanTask) {
    this.#task = task;
    // A copy, because the scan changes it, for instance by turning checkObjectAcls off, and the
    // caller's options must stay as they were.
    this.record = { ...task.options };
    this.findings = new FindingLog(task.db, task.run);
  }

  get progress() {
    return {
      objectsScanned: this.objectsScanned,
      objectsTotal: this.#objectsTotal,
      findings: this.findings.count,
      bytesSampled: this.bytesSampled,
    };
  }

  describe(): string {
    const { record, objectsScanned } = this;
    return describeScan({
      record,
      objectsScanned,
      findings: this.findings.count,
      bucketFindings: this.#bucketFindings,
    });
  }

  async run(): Promise<void> {
    const { tell, signal, client, run } = this.#task;
    const { record } = this;
    tell({ phase: 'starting', message: 'Starting scan…' });
    await this.#checkBucket();
    const scope = record.prefix ? ` under "${record.prefix}"` : '';
    tell({ phase: 'listing', message: `Listing objects${scope}…` });
    const { objects, hasMore } = await listScannedObjects(client, run.bucket, record);
    if (hasMore) record.hasMoreObjects = true;
    this.#objectsTotal = objects.length;
    tell({ phase: 'sampling', ...this.progress, message: `Sampling ${count(objects.length, 'object')}…` });
    await this.#scanObjects(objects);
    // The lanes end quietly on an abort, because they are simply given no more objects. Without
    // this check a cancelled scan would go on to be recorded as a success.
    signal.throwIfAborted();
  }

  async #checkBucket(): Promise<void> {
    const { tell, signal, client, run } = this.#task;
    const { record } = this;
    // Switched off in the record itself, which scanSingleObject receives as its options. The
    // objects are then looked at without a request for their ACLs.
    if (record.checkObjectAcls && !(await allowsAcls(client, run.bucket))) {
      record.checkObjectAcls = false;
      record.objectAclChecks = 'skipped-acls-disabled';
      const message =
        'ACLs are disabled on this bucket (Bucket owner enforced); per-object ACL checks are not needed.';
      tell({ phase: 'starting', message });
    }
    signal.throwIfAborted();
    tell({ phase: 'bucket_access', message: 'Checking public-access posture…' });
    const { findings, notChecked } = await checkBucketPublicAccess(client, run.bucket);
    if (notChecked.length) record.notChecked = notChecked;
    this.#bucketFindings = findings.length;
    this.findings.add(findings);
    // Stored before the check below can throw, so the findings that explain an incomplete scan are
    // kept.
    this.findings.store();
    if (findings.length) tell({ phase: 'bucket_access', findings: findings.length });
    if (record.requireCompleteScan && findings.some(({ category }) => category.endsWith('_unknown')))
      throw new Error(
        'Incomplete security check: bucket public-access permissions are missing. Review scan findings and restore read access before retrying.',
      );
  }

  async #scanObjects(objects: readonly ScannedObject[]): Promise<void> {
    const { run, signal } = this.#task;
    const { record } = this;
    const aclCounts = { checked: 0, notSupported: 0, failed: 0 };
    const coverage = {
      contentScanned: 0,
      skippedBinary: 0,
      skippedType: 0,
      skippedOversize: 0,
      empty: 0,
      unreadable: 0,
      gone: 0,
    };
    record.contentCoverage = coverage;
    const failures: unknown[] = [];
    // Asked for the next object whenever a lane is free. It stops giving out work once the scan is
    // aborted or a failure is noted, while the objects already under way run to their end.
    function* untilFailure() {
      for (const object of objects) {
        if (signal.aborted || failures.length) return;
        yield object;
      }
    }
    // What is under way has ended afterwards, also when something has failed.
    await inLanes(lanes, untilFailure(), async (object) => {
      try {
        const scanned = await scanSingleObject(this.#task, run.bucket, object, record, aclCounts);
        coverage[scanned.outcome] += 1;
        this.objectsScanned += 1;
        this.bytesSampled += scanned.bytesSampled;
        this.findings.add(scanned.findings);
        this.#tellProgress(object.key);
      } catch (error) {
        // Noted rather than thrown, so that the other lanes can finish and add their findings and
        // counts before the scan fails.
        failures.push(error);
      }
    });
    // Done ahead of the throw below, so the ACL counts of a scan that failed midway still reach
    // the record.
    if (record.checkObjectAcls) {
      record.objectAclChecks = summarizeObjectAclChecks(aclCounts);
      record.objectAclCheckCounts = aclCounts;
    }
    // Several lanes may have failed before the work ran out; the first failure stands for the
    // scan.
    if (failures.length) throw failures[0];
  }

  #tellProgress(currentKey: string): void {
    // Tells of an object when the count is a multiple of 25 or when more than 200 ms have passed
    // since the last news. The 50th is told in any case (50 % 25 is 0), the 51st stays silent if
    // it follows within 200 ms.
    if (this.objectsScanned % 25 && performance.now() - this.#toldAt <= longestSilence) return;
    this.#toldAt = performance.now();
    this.#task.tell({ phase: 'sampling', ...this.progress, currentKey });
  }
}

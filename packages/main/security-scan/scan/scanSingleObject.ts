/*
 * Examines one object and answers with an outcome, its findings and the bytes read. The cheap
 * refusals by size and name come before the download, and the detectors see the sample last.
 * Failures become outcomes too, unless the scan is being aborted or must be complete.
 */
import type { S3Client } from '@aws-sdk/client-s3';
import type {
  ContentCoverage,
  ObjectAclCheckCounts,
  PiiScanOptions,
} from '@corvane/bridge/security-scan/scans.ts';
import { isScannableObject } from '../detectors/isScannableObject.ts';
import type { RawMatch } from '../detectors/runAllDetectors.ts';
import type { NewFinding } from '../exposure/newFinding.ts';
import { checkObjectAclSafe, isGone } from '../exposure/objectAcls.ts';
import type { ScannedObject } from './listScannedObjects.ts';
import { readSample } from './readSample.ts';

export interface ScanTools {
  client: S3Client;
  signal: AbortSignal;
  /** Answers nothing for what is no text. */
  examine(content: Uint8Array): Promise<RawMatch[] | undefined>;
}

interface ScannedContent {
  outcome: keyof ContentCoverage;
  findings: NewFinding[];
  bytesSampled: number;
}

/** Looks who may read an object, if that was asked for, and what stands in its first part. */
export async function scanSingleObject(
  tools: ScanTools,
  bucket: string,
  object: ScannedObject,
  options: PiiScanOptions,
  aclCounts: ObjectAclCheckCounts,
): Promise<ScannedContent> {
  const findings: NewFinding[] = [];
  // Serves the finished scan as well as the skipped ones. The findings array is shared, so an ACL
  // finding survives when the content is then skipped.
  const skip = (outcome: keyof ContentCoverage, bytesSampled = 0) => ({ outcome, findings, bytesSampled });
  const { key, size, lastModified } = object;
  const mustSucceed = options.requireCompleteScan === true;
  try {
    if (options.checkObjectAcls) {
      const check = { bucket, key, counts: aclCounts, mustSucceed };
      const found = await checkObjectAclSafe(tools.client, check);
      if (found) findings.push(found);
    }
    // An unknown size passes both this limit and the check for emptiness, and the object is read.
    if ((size ?? 0) > options.maxObjectSizeBytes) return skip('skippedOversize');
    if (size === 0) return skip('empty');
    if (!isScannableObject(key)) return skip('skippedType');

    // An object of 300 bytes is asked for bytes 0 to 299 even if the sample may be 1 MiB. The
    // length is at least 1, as empty objects were returned above.
    const length = Math.min(options.sampleBytesPerObject, size ?? options.sampleBytesPerObject);
    const content = await readSample(tools.client, { bucket, key, length, signal: tools.signal });
    if (!content) return skip('skippedType');
    const bytesSampled = content.length;
    const matches = await tools.examine(content);
    if (!matches) return skip('skippedBinary', bytesSampled);
    for (const { position, ...match } of matches)
      findings.push({ ...match, key, bytePosition: position, sizeBytes: size, lastModified });
    return skip('contentScanned', bytesSampled);
  } catch (error) {
    // Comes first, so that a cancelled request is not counted as an unreadable object.
    tools.signal.throwIfAborted();
    // An object deleted since the listing does not fail even a scan that must be complete.
    if (isGone(error)) return skip('gone');
    if (mustSucceed) throw error;
    return skip('unreadable');
  }
}

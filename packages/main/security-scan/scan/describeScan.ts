import { joinList } from '@corvane/bridge/joinList.ts';
import type { ContentCoverage, PiiScanRecord } from '@corvane/bridge/security-scan/scans.ts';
import { inThousands } from '../../text/inThousands.ts';

interface Outcome {
  record: PiiScanRecord;
  objectsScanned: number;
  findings: number;
  /** Of these, those about the bucket itself. */
  bucketFindings: number;
}

/** What a scan has done and left out, in a few sentences. */
export function describeScan({ record, objectsScanned, findings, bucketFindings }: Outcome): string {
  const { contentCoverage, hasMoreObjects, notChecked = [] } = record;
  const sentences = [];
  if (objectsScanned)
    sentences.push(
      `Scanned ${count(objectsScanned, 'object')}${coverageSuffix(contentCoverage)}, ${count(findings, 'finding')}.`,
    );
  else if (bucketFindings)
    sentences.push(`No objects under this prefix; ${count(bucketFindings, 'bucket-level finding')}.`);
  else sentences.push('No objects found to scan.');
  if (hasMoreObjects) sentences.push('There are more objects than the scan was allowed to look at.');
  if (notChecked.length)
    sentences.push(`Not checked, as this server does not know it: ${joinList(notChecked)}.`);
  return sentences.join(' ');
}

/** What of the objects nobody has looked into, although it may be a text. */
function coverageSuffix({ skippedBinary, unreadable }: Partial<ContentCoverage> = {}): string {
  const notes = [
    skippedBinary && `${skippedBinary} binary skipped`,
    unreadable && `${unreadable} couldn't be read`,
  ].filter(Boolean);
  return notes.length ? ` (${notes.join(', ')})` : '';
}

export function count(number: number, noun: string): string {
  return `${inThousands(number)} ${noun}${number === 1 ? '' : 's'}`;
}

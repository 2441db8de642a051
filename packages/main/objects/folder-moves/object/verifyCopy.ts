import { checksumAlgorithms, contentMd5, wholeChecksum } from '../../../s3/copying/contentChecks.ts';
import type { ObjectHead } from '../../../s3/findObject.ts';
import type { Evidence } from './moveStep.ts';

/** What shows that two objects have the same content: the strongest that both offer. Nothing when they differ. */
export function verifyCopy(source: ObjectHead, copy: ObjectHead): Evidence | undefined {
  if (source.ContentLength === undefined || source.ContentLength !== copy.ContentLength) return undefined;
  const pairs = checksumAlgorithms.map((algorithm) =>
    [source, copy].map((one) => wholeChecksum(one, algorithm)),
  );
  const comparable = ([one, other]: (string | undefined)[]) => one && other;
  const checksums = pairs.find(comparable);
  if (checksums) return checksums[0] === checksums[1] ? 'checksum' : undefined;
  const sums = [source, copy].map(contentMd5);
  if (comparable(sums)) return sums[0] === sums[1] ? 'etag' : undefined;
  return 'size';
}

/** Whether the evidence leaves no doubt: another object can have the same size. */
export function isProof(evidence: Evidence | undefined): boolean {
  return evidence === 'checksum' || evidence === 'etag';
}

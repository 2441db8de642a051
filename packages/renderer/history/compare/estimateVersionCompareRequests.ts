import type { VersionRow } from '../../bucket-settings/index.ts';
import { estimateGetCostByStorageClass, formatUsdEstimate, storageClassCostKind } from '../../cost/index.ts';
import { pluralizeCount } from '../../text/formatNumbers.ts';

export interface CompareEstimate {
  requests: number;
  /** Absent where the Region's prices are not known. */
  usd: number | undefined;
  /** The storage classes that charge for each GB that is read. */
  retrievalFeeClasses: string[];
  label: string;
}

/** What it costs to read two versions whole. */
export function estimateVersionCompareRequests(
  region: string,
  versions: readonly Pick<VersionRow, 'storageClass' | 'size'>[],
): CompareEstimate {
  const reads: Record<string, { requests: number; bytes: number }> = {};
  for (const { storageClass, size = 0 } of versions) {
    const name = (storageClass || 'STANDARD').toUpperCase();
    const { requests, bytes } = reads[name] ?? { requests: 0, bytes: 0 };
    reads[name] = { requests: requests + 1, bytes: bytes + Math.max(0, size) };
  }
  const { usd } = estimateGetCostByStorageClass(reads, region);
  return {
    requests: versions.length,
    usd,
    retrievalFeeClasses: Object.keys(reads).filter((name) => storageClassCostKind(name) === 'retrieval-fee'),
    label: `${pluralizeCount(versions.length, 'GET request')} · est ${formatUsdEstimate(usd)}`,
  };
}

import type { Severity } from '@corvane/bridge/security-scan/findings.ts';
import type { Detector } from './detector.ts';
import { detectors } from './detectors.ts';

/** Something in a content that should perhaps not be there, without what is secret about it. */
export interface RawMatch extends Pick<Detector, 'category' | 'detector' | 'severity'> {
  /** In bytes. */
  position: number;
  evidence: string;
}

export const DEFAULT_DETECTOR_OPTIONS = { includeLowSeverity: true };

const ranks: Record<Severity, number> = { high: 0, medium: 1, low: 2 };

/** Finds secrets and personal data in a content. Where two begin at the same place, the more severe one is told. */
export function runAllDetectors(
  content: Uint8Array,
  baseOffset = 0,
  { includeLowSeverity } = DEFAULT_DETECTOR_OPTIONS,
): RawMatch[] {
  const bytes = Buffer.from(content.buffer, content.byteOffset, content.length).toString('latin1');
  const found = new Map<number, RawMatch>();
  for (const { find, category, detector, severity } of detectors) {
    if (severity === 'low' && !includeLowSeverity) continue;
    for (const { position, evidence } of find(bytes)) {
      const other = found.get(position);
      if (other && ranks[other.severity] <= ranks[severity]) continue;
      found.set(position, { category, detector, severity, position: position + baseOffset, evidence });
    }
  }
  return [...found.values()].sort((one, other) => one.position - other.position);
}

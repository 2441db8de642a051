/*
 * Holds the scan options while they are edited, and turns them into those of a request.
 */
import type { PiiScanOptions } from '@corvane/bridge/security-scan/scans.ts';

/** As the user edits them. */
export interface EditedOptions
  extends Pick<PiiScanOptions, 'prefix' | 'checkObjectAcls' | 'includeLowSeverity'> {
  /**
   * Text, as the number field hands it over; readOptions makes "5000" into 5000.
   */
  maxObjects: string;
}

export const mostObjects = 50_000;

export function firstOptions(prefix: string): EditedOptions {
  return { prefix, maxObjects: '5000', checkObjectAcls: true, includeLowSeverity: true };
}

export function readOptions({ maxObjects, ...options }: EditedOptions): Partial<PiiScanOptions> {
  return { ...options, maxObjects: Number(maxObjects) };
}

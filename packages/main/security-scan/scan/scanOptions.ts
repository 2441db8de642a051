/*
 * Turns a partial or malformed request into complete scan options, with number readers for the
 * limits and strict comparisons for the switches.
 */
import type { PiiScanOptions } from '@corvane/bridge/security-scan/scans.ts';
import { isText, numberWithin } from '../../requests/inputs.ts';

const KiB = 1024;
const MiB = 1024 * KiB;

export const DEFAULT_SCAN_OPTIONS: PiiScanOptions = {
  maxObjects: 5000,
  sampleBytesPerObject: MiB,
  maxObjectSizeBytes: 50 * MiB,
  prefix: '',
  checkObjectAcls: false,
  includeLowSeverity: true,
};

const objects = numberWithin(1, 50_000, Math.trunc);
const sampleBytes = numberWithin(KiB, 4 * MiB, Math.trunc);
const objectBytes = numberWithin(KiB, 500 * MiB, Math.trunc);

/** The options of a scan, whatever was asked for. */
export function readScanOptions(asked: Partial<PiiScanOptions> | null = {}): PiiScanOptions {
  // An option given as undefined overwrites its default in this spread, so the fallbacks are named
  // again below. Switches take their default from the comparison: a missing includeLowSeverity is
  // not false and so stays on, while checkObjectAcls needs a real true, not "true" or 1.
  const given = { ...DEFAULT_SCAN_OPTIONS, ...asked };
  return {
    maxObjects: objects(given.maxObjects, DEFAULT_SCAN_OPTIONS.maxObjects),
    sampleBytesPerObject: sampleBytes(given.sampleBytesPerObject, DEFAULT_SCAN_OPTIONS.sampleBytesPerObject),
    maxObjectSizeBytes: objectBytes(given.maxObjectSizeBytes, DEFAULT_SCAN_OPTIONS.maxObjectSizeBytes),
    prefix: isText(given.prefix) ? given.prefix : '',
    checkObjectAcls: given.checkObjectAcls === true,
    includeLowSeverity: given.includeLowSeverity !== false,
    requireCompleteScan: given.requireCompleteScan === true || undefined,
  };
}

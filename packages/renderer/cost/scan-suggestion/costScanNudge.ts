import { keepOnDevice } from '../../web-storage/deviceStorage.ts';

const key = 'mirelo:cost-scan-nudge';

/** What the user answered to the suggestion. */
export type CostScanNudge = 'scan' | 'dismissed';

/** The stored answer, if there is one. Where nothing can be stored, the suggestion would come back every time. */
export function readCostScanNudge(): CostScanNudge | undefined {
  try {
    const stored = localStorage.getItem(key);
    return stored === 'scan' || stored === 'dismissed' ? stored : undefined;
  } catch {
    return 'dismissed';
  }
}

/** Keeps the answer for the next time. */
export function writeCostScanNudge(answer: CostScanNudge): void {
  keepOnDevice(key, answer);
}

/** What decides whether a scan is suggested. */
export interface CostScanNudgeSituation {
  /** The record of the first run of a new installation, if this was one. */
  firstRunBuild: object | undefined;
  origin: 'new-install' | 'upgrade';
  /** The active connection lists at least one bucket. */
  hasBuckets: boolean;
}

/** Whether to suggest a scan: once, to new users who have something to scan. */
export function shouldShowCostScanNudge(
  { firstRunBuild, origin, hasBuckets }: CostScanNudgeSituation,
  answer: CostScanNudge | undefined,
): boolean {
  return firstRunBuild !== undefined && origin === 'new-install' && hasBuckets && answer === undefined;
}

import type { MoneyLeaksBucketStatus } from '@corvane/bridge/money-leaks/report.ts';
import { extractAwsErrorCode, isAccessDenied, isOffline } from '../../errors/awsErrors.ts';
import type { BucketLeakInput, ScanError } from '../rules/evidence.ts';
import { isStop, UnreachableError } from './requestGate.ts';

/** A bucket in a scan, and what was found out about it so far. */
export interface BucketWorkItem {
  name: string;
  /** Empty until it is known. */
  region: string;
  /** What counts its downloads in CloudWatch. */
  metricsFilterIds: string[];
  status: MoneyLeaksBucketStatus;
  input: BucketLeakInput;
  /** Where it sends its access logs. */
  logTarget?: { target: string; prefix: string };
}

export function createWorkItem(
  name: string,
  region: string | undefined,
  { fallbackRegion, nowMs }: { fallbackRegion: string; nowMs: number },
): BucketWorkItem {
  return {
    name,
    region: region ?? '',
    metricsFilterIds: [],
    status: { name, region: region ?? 'unknown', status: 'scanned', notes: [], dataSources: [] },
    input: {
      bucket: name,
      region: region ?? fallbackRegion,
      nowMs,
      versioning: 'unknown',
      lifecycle: { error: 'not scanned' },
      logSources: [],
    },
  };
}

/** Says that a request failed, by the right that it needs. */
export function describeError(error: unknown, action: string): string {
  return isAccessDenied(error)
    ? `${action} was denied (AccessDenied)`
    : `${action} failed (${extractAwsErrorCode(error)})`;
}

/** Reads one thing of a bucket. A failure is noted, and ends nothing but a stop does. */
export async function guarded<Result>(
  { status }: BucketWorkItem,
  action: string,
  read: () => Promise<Result>,
): Promise<Result | ScanError> {
  try {
    return await read();
  } catch (error) {
    if (isStop(error)) throw error;
    const note = describeError(error, action);
    status.notes.push(note);
    if (status.status === 'scanned') status.status = 'partial';
    if (isOffline(error)) throw new UnreachableError();
    return { error: note };
  }
}

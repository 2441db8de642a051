import type { RecordedOwner } from '@corvane/bridge/connections/owner.ts';
import { endOfUpload } from '@corvane/bridge/transfers/uploadEnd.ts';
import type {
  UploadEnd,
  UploadOutcome,
  UploadProgress,
  UploadResult,
} from '@corvane/bridge/transfers/uploads.ts';
import { pushUploadSample, type UploadSample, uploadSpeedFromSamples } from './uploadSpeed.ts';

export type UploadStatus = 'pending' | 'uploading' | UploadEnd;

/** Where an upload goes, as far as it is known. */
export interface UploadTarget {
  bucketName?: string | undefined;
  profileName?: string | undefined;
  region?: string | undefined;
  owner?: RecordedOwner | undefined;
}

/** What an event tells of it. */
export type TargetNews = { [Name in keyof UploadTarget]: UploadTarget[Name] | null };

/** One upload in the list. Times are in milliseconds. */
export interface UploadRow extends UploadTarget {
  s3Key: string;
  fileName: string;
  status: UploadStatus;
  /** From 0 to 100. */
  progressPercent: number;
  transferredBytes: number;
  /** 0 while it is unknown. */
  totalBytes: number;
  /** The local file, or the address that an upload from the web reads. */
  filePath?: string | undefined;
  /** The step that the upload is at, in words. */
  statusMessage?: string | undefined;
  /** The bytes are an estimate, as a large file is still being prepared. */
  isPseudoProgress: boolean;
  startedAt?: number | undefined;
  /** When the list last heard of it. */
  lastActivity: number;
  speedSamples: readonly UploadSample[];
  /** Bytes per second; 0 while it is unknown. */
  speedBps: number;
  etaMs?: number | undefined;
  errorMessage?: string | undefined;
  /** The account for which a paused upload waits. */
  waitsFor?: string | undefined;
  checksumVerified?: boolean | undefined;
  checksumCRC32?: string | undefined;
}

const finishedStatuses: ReadonlySet<UploadStatus> = new Set(['completed', 'skipped', 'error', 'canceled']);

export const isFinished = ({ status }: UploadRow) => finishedStatuses.has(status);
export const isActive = ({ status }: UploadRow) => status === 'uploading' || status === 'pending';

/** The row of an upload of which nothing is known but its object. */
export function newUploadRow(s3Key: string): UploadRow {
  return {
    s3Key,
    fileName: s3Key.slice(s3Key.lastIndexOf('/') + 1) || s3Key || 'Unknown File',
    status: 'pending',
    progressPercent: 0,
    transferredBytes: 0,
    totalBytes: 0,
    isPseudoProgress: false,
    lastActivity: 0,
    speedSamples: [],
    speedBps: 0,
  };
}

/** The row after news of how far the upload is. */
export function withProgress(row: UploadRow, progress: UploadProgress, now: number): UploadRow {
  const { transferredBytes, totalBytes, statusMessage, isPseudoProgress = false } = progress;
  const isWaiting = statusMessage?.startsWith('Waiting for the network') ?? false;
  // After a pause in which nothing could move, the speed is measured anew; so is that of the upload after its source's.
  const speedSamples =
    isWaiting || readsSource(row) !== readsSource(progress)
      ? []
      : isPseudoProgress
        ? row.speedSamples
        : pushUploadSample(row.speedSamples, { at: now, bytes: transferredBytes });
  const speedBps = isPseudoProgress ? 0 : uploadSpeedFromSamples(speedSamples);
  const remaining = Math.max(0, totalBytes - transferredBytes);
  return {
    ...row,
    status: statusOfProgress(progress),
    progressPercent: totalBytes > 0 ? Math.min(100, (transferredBytes / totalBytes) * 100) : 0,
    transferredBytes,
    totalBytes,
    filePath: progress.filePath,
    statusMessage,
    isPseudoProgress,
    ...mergeTargets(row, progress),
    startedAt: row.startedAt ?? now,
    lastActivity: now,
    speedSamples,
    speedBps,
    etaMs: speedBps > 0 && remaining > 0 ? Math.round((remaining / speedBps) * 1000) : undefined,
  };
}

/** Whether an upload from the web is still fetching its source, which has a progress of its own. */
function readsSource({ statusMessage = '' }: Pick<UploadProgress, 'statusMessage'>): boolean {
  return statusMessage.includes(' source ');
}

function mergeTargets(known: UploadTarget, news: TargetNews): UploadTarget {
  return {
    bucketName: news.bucketName ?? known.bucketName,
    profileName: news.profileName ?? known.profileName,
    region: news.region ?? known.region,
    owner: news.owner ?? known.owner,
  };
}

const waitingSteps = /Queued|Preparing|Initializing|Setting up/;

function statusOfProgress({ statusMessage = '', transferredBytes, totalBytes }: UploadProgress) {
  const hasNotBegun = statusMessage !== '' && transferredBytes === 0 && totalBytes > 0;
  return hasNotBegun || waitingSteps.test(statusMessage) ? 'pending' : 'uploading';
}

/** The row of an upload that has ended, or paused. */
export function withResult(
  row: UploadRow,
  result: UploadResult & Pick<UploadOutcome, 'checksumVerified'>,
  target: TargetNews,
): UploadRow {
  const { error, filePath = row.filePath, checksumVerified, checksumCRC32 } = result;
  const status = endOfUpload(result);
  return {
    ...stopped(row, status, error),
    waitsFor: result.waitsFor,
    ...(status === 'completed' && { progressPercent: 100, transferredBytes: row.totalBytes }),
    filePath,
    ...mergeTargets(row, target),
    checksumVerified,
    checksumCRC32,
  };
}

/** The row while nothing moves any more. */
export function stopped(row: UploadRow, status: UploadStatus, errorMessage?: string): UploadRow {
  return {
    ...row,
    status,
    errorMessage,
    statusMessage: undefined,
    isPseudoProgress: false,
    lastActivity: Date.now(),
    speedSamples: [],
    speedBps: 0,
    etaMs: undefined,
  };
}

/** The row of an upload that begins or goes on once more. */
export function restarted(row: UploadRow): UploadRow {
  return { ...stopped(row, 'pending'), progressPercent: 0, startedAt: undefined };
}

import { isWebAddress } from '@corvane/bridge/transfers/shownAddress.ts';
import { formatUploadBytes, formatUploadDuration, formatUploadSpeed } from './uploadFormats.ts';
import type { UploadRow, UploadTarget } from './uploadRow.ts';

const second = 1000;

/** What an upload is doing, or what has become of it. */
export function describeUpload(row: UploadRow): string {
  switch (row.status) {
    case 'error':
      return row.errorMessage || 'Upload failed';
    case 'canceled':
      return 'Upload canceled';
    case 'paused':
      return row.waitsFor
        ? `Waits until you are back in ${row.waitsFor}`
        : 'Upload paused — resume when ready';
    case 'skipped':
      return 'Already there, not replaced';
    case 'completed':
      return 'Upload complete';
    case 'pending':
      return row.statusMessage || 'Waiting in queue…';
    case 'uploading':
      return row.statusMessage || describeProgress(row);
  }
}

function describeProgress({ transferredBytes, totalBytes, progressPercent }: UploadRow): string {
  if (transferredBytes === 0) return 'Starting transfer…';
  if (totalBytes === 0) return `${progressPercent.toFixed(0)}% uploaded`;
  return `${formatUploadBytes(transferredBytes)} of ${formatUploadBytes(totalBytes)}`;
}

/** How fast it goes and how long it will take; while that is unknown, how long it has run. */
export function describePace(row: UploadRow, now: number): string {
  const { status, isPseudoProgress, speedBps, etaMs, startedAt = now } = row;
  if (status !== 'uploading' || isPseudoProgress) return '';
  if (speedBps > 0) {
    const left = formatUploadDuration(etaMs && Math.max(second, etaMs));
    return `${formatUploadSpeed(speedBps)}${left && ` • ${left} left`}`;
  }
  const elapsed = Math.floor((now - startedAt) / second) * second;
  return elapsed >= 2 * second ? `Started ${formatUploadDuration(elapsed)} ago` : '';
}

/** Where an upload from the web comes from, without what every address begins with; empty for a local file. */
export function describeSource({ filePath = '' }: Pick<UploadRow, 'filePath'>): string {
  return isWebAddress(filePath) ? `from ${filePath.replace(/^.*?:\/\//, '')}` : '';
}

/** Where it goes, as far as that is known. */
export function describeTarget({ bucketName, profileName, region }: UploadTarget) {
  const parts = [bucketName, profileName, region].filter(Boolean);
  const named = [
    `Bucket: ${bucketName}`,
    profileName && `Profile: ${profileName}`,
    region && `Region: ${region}`,
  ];
  return { text: parts.join(' • '), title: named.filter(Boolean).join(' | ') };
}

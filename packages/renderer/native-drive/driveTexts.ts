/*
 * Turns the state and the counters of a drive into the short texts on its card. The functions keep
 * no state and call no API, so the card can call them on each render. Counters may be null, and
 * each function that takes them has an answer for that.
 */
import type { DriveSummary } from '@corvane/bridge/native-drive/drive.ts';
import type { DriveCounters, DriveIssue } from '@corvane/bridge/native-drive/driveCounters.ts';
import { visibleName } from '@corvane/bridge/visibleText.ts';
import { inLargestUnit } from '../text/formatNumbers.ts';

const units = ['B', 'KB', 'MB', 'GB', 'TB'];
/** In milliseconds. */
const recent = 30 * 60 * 1000;

/**
 * The locale is fixed to match the English sentences around the number: 1200 is “1,200” for
 * everyone.
 */
const count = (number: number) => number.toLocaleString('en-US');

/** Such as "1.5 KB". */
export function formatDriveBytes(bytes: number): string {
  // Catches NaN, infinite and negative numbers as well as zero.
  if (!(Number.isFinite(bytes) && bytes > 0)) return '0 B';
  const { amount, unit } = inLargestUnit(bytes, units);
  // Bytes and amounts from 10 up are rounded, smaller ones keep one decimal: 12.4 MB becomes “12
  // MB”.
  return `${unit === 'B' || amount >= 10 ? Math.round(amount) : amount.toFixed(1)} ${unit}`;
}

/** How a drive stands, in a word or two. */
export function nativeDriveBadge({ needsApproval, active, connected, profile }: DriveSummary): {
  label: string;
  variant: 'success' | 'info' | 'warning';
} {
  // The order matters: a missing approval outranks the rest, and `connected` counts only for an
  // active drive.
  if (needsApproval) return { label: 'Turn on in System Settings', variant: 'warning' };
  if (active)
    return connected ? { label: 'Working', variant: 'success' } : { label: 'Ready', variant: 'info' };
  const label = profile ? `Sign in with “${visibleName(profile)}” to use` : 'Needs the sign-in that added it';
  return { label, variant: 'warning' };
}

/** What the file manager could not do lately. */
export function recentDriveIssues(counters: DriveCounters | null, now = Date.now()): DriveIssue[] {
  // An issue exactly 30 minutes old still counts. One whose date can't be parsed drops out, since
  // a comparison with NaN is false.
  return counters?.issues.filter(({ at }) => now - Date.parse(at) <= recent) ?? [];
}

/** What a drive leaves out because this computer cannot have such names. */
export function describeHiddenDriveItems(counters: DriveCounters | null, app: string): string | undefined {
  if (!counters?.hiddenCount) return undefined;
  const { hiddenCount, hiddenSample } = counters;
  const isOne = hiddenCount === 1;
  // “docs/con” and “docs/con/” both give “con”. Where the last part is empty, as in “docs//”, the
  // whole key is used.
  const name = hiddenSample && (hiddenSample.key.replace(/\/$/, '').split('/').at(-1) || hiddenSample.key);
  const sample = hiddenSample ? ` (e.g. “${visibleName(name!.slice(0, 60))}”: ${hiddenSample.reason})` : '';
  const what = `${count(hiddenCount)} ${isOne ? 'item' : 'items'} on S3 can't be shown in ${app}`;
  return `${what}${sample}. Use Corvane for ${isOne ? 'it' : 'them'}.`;
}

export function describeDriveSessionActivity(counters: DriveCounters | null): string {
  const nothing = 'No activity yet this session.';
  if (!counters) return nothing;
  const { listRequests, getRequests, putRequests, deleteRequests, headRequests } = counters;
  const { bytesDownloaded: down, bytesUploaded: up } = counters;
  const requests = listRequests + getRequests + putRequests + deleteRequests + headRequests;
  // Bytes count too, so the line appears as soon as one of the seven numbers is above zero.
  if (requests + down + up === 0) return nothing;
  const noun = requests === 1 ? 'request' : 'requests';
  return `${formatDriveBytes(down)} down · ${formatDriveBytes(up)} up · ${count(requests)} ${noun} this session`;
}

import type { FolderSyncProfile } from './profile.ts';

/** The hours of the day in which a profile may sync by itself. */
export type TransferWindow = Pick<FolderSyncProfile, 'transferWindowStartHour' | 'transferWindowEndHour'>;

/** Whether that is so now. Without hours, or with the same one twice, it is so all day. */
export function isWithinTransferWindow(window: TransferWindow, now = new Date()): boolean {
  const { transferWindowStartHour: start, transferWindowEndHour: end } = window;
  if (start === undefined || end === undefined || start === end) return true;
  const hour = now.getHours();
  return start < end ? start <= hour && hour < end : hour >= start || hour < end;
}

/** How long that is still to come; 0 when it is now. */
export function millisecondsUntilTransferWindow(window: TransferWindow, now = new Date()): number {
  if (isWithinTransferWindow(window, now)) return 0;
  const next = new Date(now);
  next.setHours(window.transferWindowStartHour!, 0, 0, 0);
  // By the calendar, as not every day has 24 hours.
  if (next <= now) next.setDate(next.getDate() + 1);
  return next.getTime() - now.getTime();
}

/*
 * Keeps the sidebar's width on the device and brings what is read back into the allowed range.
 */
import { keepOnDevice } from '../../web-storage/deviceStorage.ts';

/** In pixels. */
export const SIDEBAR_DEFAULT_WIDTH = 304;
export const SIDEBAR_MIN_WIDTH = 240;
export const SIDEBAR_MAX_WIDTH = 420;

const key = 'mirelo:sidebar-width';

export function clampSidebarWidth(width: number): number {
  return Math.min(SIDEBAR_MAX_WIDTH, Math.max(SIDEBAR_MIN_WIDTH, width));
}

/** The width that the user gave the sidebar, or the default. */
export function readSidebarWidth(): number {
  // A missing entry gives 0 and unreadable text gives NaN, and both lead to the default; a stored
  // 900 becomes 420.
  const width = Number(localStorage.getItem(key));
  return Number.isFinite(width) && width > 0 ? clampSidebarWidth(width) : SIDEBAR_DEFAULT_WIDTH;
}

export function storeSidebarWidth(width: number): void {
  keepOnDevice(key, String(width));
}

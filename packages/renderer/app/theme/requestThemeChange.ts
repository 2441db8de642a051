import { sendWindowEvent } from '../../window/index.ts';
import type { Theme } from './themes.ts';

/** Asks the window to take this theme. */
export function requestThemeChange(theme: Theme): void {
  sendWindowEvent('mirelo:set-theme', theme);
}

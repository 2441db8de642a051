import { isApplePlatform } from './isApplePlatform.ts';

/** The keys as this computer's keyboard names them, given as a Mac has them: "⌘K" is "Ctrl K" elsewhere. */
export function shortcutLabel(keys: string, isApple = isApplePlatform()): string {
  return isApple ? keys : keys.replace('⌘', 'Ctrl ').replace('⇧', 'Shift ');
}

import { keepOnDevice } from '../../web-storage/deviceStorage.ts';

const key = 'mirelo:recent-commands';
const most = 6;

/** The features last run from the palette by their catalogue ids, the newest first. */
export function readRecentCommands(): string[] {
  try {
    const stored: unknown = JSON.parse(localStorage.getItem(key) ?? '[]');
    const ids = Array.isArray(stored) ? stored : [];
    return ids.filter((id) => typeof id === 'string').slice(0, most);
  } catch {
    return [];
  }
}

/** Puts the feature first among them. */
export function recordRecentCommand(id: string): void {
  const others = readRecentCommands().filter((other) => other !== id);
  keepOnDevice(key, JSON.stringify([id, ...others].slice(0, most)));
}

export function clearRecentCommands(): void {
  try {
    localStorage.removeItem(key);
  } catch {
    // What cannot be written was not stored either.
  }
}

/*
 * Marks a folder as available offline in the way of the platform: a pinned attribute on Windows, a
 * Finder label on macOS, a marker file elsewhere. The kind that is reported for the platform also
 * decides which command runs. A failed mark is answered as 'unavailable' and not thrown, so it
 * does not fail the copy it belongs to.
 */
import { execFile } from 'node:child_process';
import { writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { promisify } from 'node:util';
import type { NativeStatus, OfflinePin } from '@corvane/bridge/mounted-drive/drives.ts';
import { offlineMark } from './pinFiles.ts';

/** How this system shows that a folder is there without a network. */
export function getVirtualDriveNativeStatus(platform: NodeJS.Platform = process.platform): NativeStatus {
  if (platform === 'darwin') return { supported: true, kind: 'finder-tag', label: 'Finder offline tag' };
  if (platform === 'win32')
    return { supported: true, kind: 'explorer-pinned', label: 'Explorer pinned attribute' };
  return { supported: true, kind: 'filesystem-metadata', label: 'Filesystem offline metadata' };
}

const execute = promisify(execFile);
/**
 * The folder comes in as an argument and is not pasted into the script, so quotes in a path cannot
 * break it.
 */
const finderScript =
  'tell application "Finder" to set label index of (POSIX file (item 1 of argv) as alias) to 6';

/** Marks a folder so. Answers what was done. */
export async function applyNativePinStatus(folder: string): Promise<NonNullable<OfflinePin['nativeStatus']>> {
  const options = { timeout: 30_000, windowsHide: true };
  try {
    const { kind } = getVirtualDriveNativeStatus();
    if (kind === 'explorer-pinned') await execute('attrib', ['+P', '-U', folder, '/S', '/D'], options);
    else if (kind === 'finder-tag')
      await execute('osascript', ['-e', 'on run argv', '-e', finderScript, '-e', 'end run', folder], options);
    else await writeFile(join(folder, offlineMark), 'Available offline\n', { mode: 0o600 });
    return kind;
  } catch {
    return 'unavailable';
  }
}

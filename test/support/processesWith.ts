/*
 * Scans the process table under /proc and keeps the entries whose arguments mention the folder.
 */
import { readdirSync, readFileSync, readlinkSync } from 'node:fs';

/** The running processes whose command line names a folder (Linux). */
export function processesWith(folder: string): { pid: number; command: string }[] {
  return readdirSync('/proc').flatMap((entry) => {
    if (!/^\d+$/.test(entry)) return [];
    try {
      // Kernel threads have no such link and other users' processes refuse it, so the throw drops
      // them.
      readlinkSync(`/proc/${entry}/exe`);
      const command = readFileSync(`/proc/${entry}/cmdline`, 'utf8');
      return command.includes(folder) ? [{ pid: Number(entry), command }] : [];
    } catch {
      return [];
    }
  });
}

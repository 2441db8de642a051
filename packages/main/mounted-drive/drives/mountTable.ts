import { execFile } from 'node:child_process';
import { realpath, stat } from 'node:fs/promises';
import { basename, dirname, join, resolve } from 'node:path';
import { promisify } from 'node:util';

/** What the operating system knows of drives. */
export interface DriveSystem {
  isMountPoint(folder: string): Promise<boolean>;
  /** Answers whether the folder is free. */
  forceUnmount(folder: string): Promise<boolean>;
  /** Whether a process is the rclone that serves this folder: its number may be another's by now. */
  isRcloneProcess(pid: unknown, folder: string): Promise<boolean>;
}

/**
 * Nothing here touches a drive's folder itself: a call into one that hangs never comes back. Other programs are asked, which can
 * be left waiting.
 */
export function createDriveSystem(platform: NodeJS.Platform = process.platform): DriveSystem {
  const isMountPoint = async (folder: string) => {
    if (platform === 'win32') return await isVolume(folder);
    const { ok, stdout } = await run(platform === 'darwin' ? '/sbin/mount' : 'mount', [], 5000);
    if (!ok) return false;
    const candidates = await mountPathCandidates(folder);
    return candidates.some((candidate) => mountTableHas(stdout, candidate));
  };
  return {
    isMountPoint,
    async forceUnmount(folder) {
      for (const [program, ...args] of unmountCommands(platform, folder)) {
        await run(program!, args);
        if (!(await isMountPoint(folder))) return true;
      }
      return platform === 'win32';
    },
    async isRcloneProcess(pid, folder) {
      if (!Number.isSafeInteger(pid) || (pid as number) <= 0 || !isAlive(pid as number)) return false;
      if (platform === 'win32') {
        const query = `(Get-CimInstance Win32_Process -Filter "ProcessId=${pid}").CommandLine`;
        const { stdout } = await run('powershell.exe', ['-NoProfile', '-NonInteractive', '-Command', query]);
        return /rclone(\.exe)?"?\s/i.test(stdout) && stdout.toLowerCase().includes(folder.toLowerCase());
      }
      const { stdout } = await run('ps', ['-ww', '-p', String(pid), '-o', 'args=']);
      const candidates = await mountPathCandidates(folder);
      return (
        /(^|\/)rclone\s/.test(stdout.trim()) && candidates.some((candidate) => stdout.includes(candidate))
      );
    },
  };
}

export function isAlive(pid: number): boolean {
  try {
    return process.kill(pid, 0);
  } catch {
    return false;
  }
}

function unmountCommands(platform: NodeJS.Platform, folder: string): string[][] {
  if (platform === 'win32') return [];
  if (platform === 'darwin')
    return [
      ['/sbin/umount', '-f', folder],
      ['/usr/sbin/diskutil', 'unmount', 'force', folder],
    ];
  return [
    ['fusermount3', '-u', '-z', folder],
    ['fusermount', '-u', '-z', folder],
    ['umount', '-l', folder],
  ];
}

/** Whether the output of `mount` lists a folder. Its lines are read from their ends, as names can hold anything. */
export function mountTableHas(output: string, candidate: string): boolean {
  const endings = [candidate, candidate.replaceAll(' ', '\\040')].map((form) => ` on ${form}`);
  return output.split(/\r?\n/).some((line) =>
    [' (', ' type '].some((mark) => {
      const end = line.lastIndexOf(mark);
      return end >= 0 && endings.some((ending) => line.slice(0, end).endsWith(ending));
    }),
  );
}

/** The forms in which the system may list a folder: it resolves links. The folder itself is not looked at. */
export async function mountPathCandidates(folder: string): Promise<string[]> {
  const path = resolve(folder);
  const parent = await realpath(dirname(path)).catch(() => undefined);
  const forms = parent === undefined ? [path] : [path, join(parent, basename(path))];
  return [...new Set(forms.map((form) => form.replace(/[\\/]+$/, '') || form))];
}

/** On Windows a drive is a volume of its own. The empty folder that is there without one is not. */
async function isVolume(folder: string): Promise<boolean> {
  const path = resolve(folder);
  const [own, parent] = await Promise.all(
    [path, dirname(path)].map((one) => stat(one).catch(() => undefined)),
  );
  return own !== undefined && own.dev !== parent?.dev;
}

const execute = promisify(execFile);

async function run(
  program: string,
  args: string[],
  timeout = 10_000,
): Promise<{ ok: boolean; stdout: string }> {
  try {
    const { stdout } = await execute(program, args, { timeout, windowsHide: true, maxBuffer: 2 ** 24 });
    return { ok: true, stdout };
  } catch {
    return { ok: false, stdout: '' };
  }
}

/*
 * Decides, from the platform name and a few lookups, whether a FUSE layer is present, and answers
 * with a status that holds the provider, a sentence for the user and the places looked at. The
 * platform picks one of three probes, and these get their lookups as arguments, so a test can
 * describe another computer. No probe loads a driver or tries a mount: ready means that the
 * expected files were found, and on Linux a helper program too.
 */
import { existsSync } from 'node:fs';
import { win32 } from 'node:path';
import type { FuseLayerStatus } from '@corvane/bridge/mounted-drive/setup.ts';

/** How the computer is looked at. */
export interface Surroundings {
  exists(path: string): boolean;
  env: NodeJS.ProcessEnv;
  isOnPath(program: string): boolean;
}

/** Finds out what makes drives appear as folders on this computer. */
export function detectFuseLayer(
  platform: NodeJS.Platform,
  { exists = existsSync, env = process.env, isOnPath = () => false }: Partial<Surroundings> = {},
): FuseLayerStatus {
  if (platform === 'darwin') return onMac(exists);
  if (platform === 'win32') return onWindows(exists, env);
  // Only the Linux probe asks about PATH. The default `isOnPath` answers false, so a caller that
  // leaves it out gets "missing" on Linux even when /dev/fuse exists.
  if (platform === 'linux') return onLinux(exists, isOnPath);
  return missing('Virtual Drive supports macOS, Windows and Linux.', []);
}

const missing = (detail: string, checked: string[]): FuseLayerStatus => ({
  ready: false,
  provider: null,
  detail,
  checked,
});

function onMac(exists: Surroundings['exists']): FuseLayerStatus {
  const macFuse = ['/Library/Filesystems/macfuse.fs', '/Library/Filesystems/osxfuse.fs'];
  const fuseT = ['/usr/local/lib/libfuse-t.dylib', '/Library/Application Support/fuse-t'];
  const checked = [...macFuse, ...fuseT];
  // The order of the list is the priority: with both layers installed, a macFUSE path is found
  // first and FUSE-T is not mentioned.
  const found = checked.find(exists);
  if (!found) return missing('Neither macFUSE nor FUSE-T is installed.', checked);
  if (macFuse.includes(found)) {
    const detail = `Found ${found}. If a mount fails, approve the macFUSE system extension in System Settings → Privacy & Security and restart.`;
    return { ready: true, provider: 'macFUSE', detail, checked };
  }
  const detail = `Found ${found}. FUSE-T needs no kernel extension; rclone documents some behavioural differences from macFUSE.`;
  return { ready: true, provider: 'FUSE-T', detail, checked };
}

function onWindows(exists: Surroundings['exists'], env: NodeJS.ProcessEnv): FuseLayerStatus {
  // `||` lets an empty variable fall back too. With an empty `env`, the first of the six paths is
  // C:\Program Files (x86)\WinFsp\bin\winfsp-x64.dll.
  const folders = [
    env['ProgramFiles(x86)'] || 'C:\\Program Files (x86)',
    env.ProgramFiles || 'C:\\Program Files',
  ];
  const libraries = ['winfsp-x64.dll', 'winfsp-a64.dll', 'winfsp-x86.dll'];
  const checked = folders.flatMap((folder) =>
    libraries.map((library) => win32.join(folder, 'WinFsp', 'bin', library)),
  );
  const found = checked.find(exists);
  return found
    ? { ready: true, provider: 'WinFsp', detail: `Found ${found}.`, checked }
    : missing('WinFsp is not installed (default location C:\\Program Files (x86)\\WinFsp).', checked);
}

function onLinux(exists: Surroundings['exists'], isOnPath: Surroundings['isOnPath']): FuseLayerStatus {
  const checked = ['/dev/fuse', 'fusermount3 on PATH', 'fusermount on PATH'];
  if (!exists('/dev/fuse')) {
    return missing(
      '/dev/fuse is missing: the FUSE kernel module is not loaded or not available in this environment (containers often lack it).',
      checked,
    );
  }
  // fusermount3 is asked for first, so a computer with both helpers is reported as FUSE 3.
  const helper = ['fusermount3', 'fusermount'].find(isOnPath);
  return helper
    ? {
        ready: true,
        provider: helper === 'fusermount3' ? 'FUSE 3' : 'FUSE 2',
        detail: `/dev/fuse and ${helper} are available.`,
        checked,
      }
    : missing(
        '/dev/fuse exists but the fusermount3 helper is not on PATH. Install the fuse3 package.',
        checked,
      );
}

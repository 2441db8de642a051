import { messageOf } from '../../errors/messageOf.ts';
import { reasonOf, runRclone } from './runRclone.ts';

/** What an rclone says of itself. Null is what it does not say. */
interface RcloneVersion {
  version: string | null;
  goTags: string[] | null;
}

/** Asks an rclone for its version, which takes no network. */
export async function readRcloneVersion(
  path: string,
): Promise<{ output: string | null; error: string | null }> {
  try {
    const run = await runRclone({ path, args: ['version'], timeLimit: 5000 });
    if (run.outcome === 'succeeded') return { output: run.stdout.slice(0, 4000), error: null };
    return { output: null, error: reasonOf(run) };
  } catch (error) {
    return { output: null, error: messageOf(error).slice(0, 300) || 'unknown error' };
  }
}

export function parseRcloneVersion(output: string): RcloneVersion {
  const version = /^rclone\s+(v\d+\.\d+(\.\d+)?([-+][\w.-]+)?)/m.exec(output)?.[1] ?? null;
  const tags = /^[ \t]*-[ \t]*go\/tags:(.*)$/m.exec(output)?.[1]?.trim();
  if (tags === undefined) return { version, goTags: null };
  return { version, goTags: tags === 'none' ? [] : tags.split(/[\s,]+/).filter(Boolean) };
}

export function isHomebrewPath(path: string | null | undefined): boolean {
  return /^\/opt\/homebrew\/|^\/home\/linuxbrew\/|\/Cellar\/|\/\.linuxbrew\//.test(path ?? '');
}

export interface MountSupport {
  /** Null when that is not known. */
  supported: boolean | null;
  /** For the user. */
  issue: string | null;
}

/** Whether an rclone can mount through FUSE: on macOS, some builds cannot. */
export function rcloneMountSupport(
  platform: NodeJS.Platform,
  path: string | null,
  { goTags }: RcloneVersion,
): MountSupport {
  if (!path) return { supported: null, issue: null };
  if (platform !== 'darwin' || goTags?.includes('cmount')) return { supported: true, issue: null };
  if (isHomebrewPath(path)) {
    const issue = goTags
      ? 'This rclone was installed with Homebrew, whose build does not support `rclone mount` on macOS.'
      : 'This rclone appears to come from Homebrew, whose build does not support `rclone mount` on macOS.';
    return { supported: false, issue };
  }
  return goTags
    ? {
        supported: false,
        issue:
          'This rclone build was compiled without the cmount tag, so `rclone mount` is unavailable on macOS.',
      }
    : {
        supported: null,
        issue:
          "Could not read rclone's build tags; if mounting fails, install the official precompiled binary.",
      };
}

/** Whether an rclone can mount through macOS's own NFS client, as those from 1.65 on can. */
export function rcloneSupportsNfsMount(version: string | null): boolean {
  const [, major, minor] = /^v?(\d+)\.(\d+)/.exec(version ?? '') ?? [];
  return Number(major) > 1 || (Number(major) === 1 && Number(minor) >= 65);
}

/*
 * Turns what is known about this computer into a setup report, and that into the shorter
 * prerequisite status. Gathering and judging are kept apart: `collectVirtualDriveSetup` runs the
 * lookups, while `buildVirtualDriveSetupReport` only computes from the facts it gets, picks the
 * mount method and hands the same facts on to the steps. `getPrerequisites` resolves rclone first,
 * since the report needs its path, and still answers when the report fails.
 */
import { release } from 'node:os';
import type {
  FuseLayerStatus,
  MountMethod,
  PrerequisiteStatus,
  SetupReport,
} from '@corvane/bridge/mounted-drive/setup.ts';
import { messageOf } from '../../errors/messageOf.ts';
import {
  type FoundRclone,
  findOnPath,
  type RcloneSurroundings,
  resolveRclone,
} from '../rclone/findRclone.ts';
import {
  isHomebrewPath,
  parseRcloneVersion,
  rcloneMountSupport,
  rcloneSupportsNfsMount,
  readRcloneVersion,
} from '../rclone/rcloneVersion.ts';
import { detectFuseLayer } from './fuseLayer.ts';
import { setupLinks } from './setupLinks.ts';
import { setupSteps } from './setupSteps.ts';

/** What was found out about this computer. */
interface ReportFacts {
  platform: NodeJS.Platform;
  arch: string;
  osVersion: string | null;
  rclonePath: string | null;
  bundled: boolean;
  /** What `rclone version` has said, or why it has failed. */
  versionOutput: string | null;
  versionError: string | null;
  fuse: FuseLayerStatus;
}

/**
 * A platform outside this table is reported as `other` but labelled with its raw name, such as
 * `freebsd`.
 */
const platforms = { darwin: 'macOS', win32: 'Windows', linux: 'Linux' } as const;

export function buildVirtualDriveSetupReport(facts: ReportFacts, now = new Date()): SetupReport {
  const { platform, rclonePath, fuse } = facts;
  const parsed = parseRcloneVersion(facts.versionOutput ?? '');
  const support = rcloneMountSupport(platform, rclonePath, parsed);
  const isHomebrew = isHomebrewPath(rclonePath);
  // `supported` has three states. Only a plain false rules out a FUSE mount; null, for a build
  // that could not be judged, still lets it be tried.
  const canFuseMount = rclonePath !== null && support.supported !== false;
  const hasFuseMount = canFuseMount && fuse.ready;
  // NFS is the fallback on macOS, used only when a FUSE mount is not possible. Homebrew's v1.66
  // beside macFUSE has `supported` false, so `canFuseMount` and `hasFuseMount` are false and the
  // method becomes `nfsmount`.
  const usesNfs =
    platform === 'darwin' && rclonePath !== null && !hasFuseMount && rcloneSupportsNfsMount(parsed.version);
  const mountMethod: MountMethod | null = usesNfs ? 'nfsmount' : hasFuseMount ? 'mount' : null;
  const ready = mountMethod !== null;
  return {
    platform: platform in platforms ? (platform as keyof typeof platforms) : 'other',
    platformLabel: platforms[platform as keyof typeof platforms] ?? platform,
    arch: facts.arch,
    osVersion: facts.osVersion,
    rclone: {
      installed: rclonePath !== null,
      path: rclonePath,
      version: parsed.version,
      buildTags: parsed.goTags,
      source: rclonePath === null ? null : isHomebrew ? 'homebrew' : 'other',
      mountSupported: support.supported,
      issue: support.issue,
    },
    fuse,
    ready,
    mountMethod,
    steps: setupSteps({
      ...facts,
      isHomebrew,
      version: parsed.version,
      support,
      usesNfs,
      canFuseMount,
      ready,
    }),
    checkedAt: now.toISOString(),
  };
}

/** Looks at this computer, and says what drives need on it. */
export async function collectVirtualDriveSetup(rclone: FoundRclone | undefined): Promise<SetupReport> {
  const { platform, arch } = process;
  const isLinux = platform === 'linux';
  // Without rclone, or off Linux, an entry is a plain undefined or false, which `Promise.all`
  // passes through, so no lookup is started for it.
  const [version, ...helpers] = await Promise.all([
    rclone && readRcloneVersion(rclone.path),
    isLinux && findOnPath('fusermount3'),
    isLinux && findOnPath('fusermount'),
  ]);
  // Matches names to results by index, so this order must be the same as that of the two lookups
  // above.
  const found = ['fusermount3', 'fusermount'].filter((_, index) => helpers[index]);
  return buildVirtualDriveSetupReport({
    platform,
    arch,
    osVersion: release(),
    rclonePath: rclone?.path ?? null,
    bundled: rclone?.bundled ?? false,
    versionOutput: version?.output ?? null,
    versionError: version?.error ?? null,
    fuse: detectFuseLayer(platform, { isOnPath: (program) => found.includes(program) }),
  });
}

const layers: Partial<Record<NodeJS.Platform, { name: string; url: string }>> = {
  darwin: { name: 'macFUSE', url: setupLinks.macFuse },
  win32: { name: 'WinFsp', url: setupLinks.winFsp },
};

/** Whether a drive can be mounted on this computer, and what that takes. */
export async function getPrerequisites(surroundings: RcloneSurroundings): Promise<PrerequisiteStatus> {
  const rclone = await resolveRclone(surroundings);
  // A failed report becomes undefined and the status is made from less. A failure of
  // `resolveRclone` is not caught here and reaches the caller.
  const setup = await collectVirtualDriveSetup(rclone).catch((error) => {
    console.warn('[virtualDrive] The setup report could not be made:', messageOf(error));
    return undefined;
  });
  return describePrerequisites(process.platform, rclone, setup);
}

export function describePrerequisites(
  platform: NodeJS.Platform,
  rclone: FoundRclone | undefined,
  setup: SetupReport | undefined,
): PrerequisiteStatus {
  // Linux has no entry in `layers` and gets this fallback, as do platforms that drives do not
  // support.
  const layer = layers[platform] ?? { name: 'FUSE 3', url: setupLinks.libfuse };
  // Without a report nobody has searched PATH, so the helper is assumed to be there and /dev/fuse
  // alone decides on Linux.
  const fuseReady = setup?.fuse.ready ?? detectFuseLayer(platform, { isOnPath: () => true }).ready;
  // Parts that are present leave false here, which is filtered out below. The list is worked out
  // apart from `ready`: a Mac that mounts through NFS is ready while macFUSE is still listed.
  const missing = [
    !rclone ? 'rclone' : setup?.rclone.mountSupported === false && 'an rclone build with mount support',
    !fuseReady && layer.name,
  ];
  return {
    success: true,
    ready: setup?.ready ?? (rclone !== undefined && fuseReady),
    rclonePath: rclone?.path ?? null,
    rcloneBundled: rclone?.bundled ?? false,
    fuseReady,
    platform,
    requirement: `rclone plus ${layer.name}`,
    missing: missing.filter((part) => part !== false),
    installUrl: setupLinks.rcloneGuide,
    fuseInstallUrl: layer.url,
    ...(setup && { setup, mountMethod: setup.mountMethod }),
  };
}

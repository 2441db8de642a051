/*
 * Writes the three steps of the setup guide from facts that were settled beforehand; nothing is
 * looked up or run here. The rclone and FUSE steps each work out a status and attach installation
 * help only where it is of use, while the last step follows the overall readiness. NFS on macOS
 * cuts across them: it makes both earlier steps count as done and drops their commands. The
 * commands are plain text for the user to run.
 */
import type { FuseLayerStatus, SetupCommand, SetupStep } from '@corvane/bridge/mounted-drive/setup.ts';
import type { MountSupport } from '../rclone/rcloneVersion.ts';
import { setupLinks, shownAddress } from './setupLinks.ts';

/** What the steps depend on. */
interface SetupFacts {
  platform: NodeJS.Platform;
  arch: string;
  rclonePath: string | null;
  /**
   * Changes only the wording of the description, not a status or the help.
   */
  bundled: boolean;
  isHomebrew: boolean;
  version: string | null;
  /**
   * Shown as a note in the rclone step; it does not by itself change that step's status.
   */
  versionError: string | null;
  /**
   * `supported` is true, false, or null when the build could not be judged, and the rclone step
   * treats the three differently.
   */
  support: MountSupport;
  fuse: FuseLayerStatus;
  /** A drive is served through macOS's own NFS client. */
  usesNfs: boolean;
  /**
   * Says that rclone was found and is not known to lack mount support. It says nothing about the
   * FUSE layer, which `fuse` covers.
   */
  canFuseMount: boolean;
  ready: boolean;
}

/**
 * The order is part of the result: readers pick steps by position, and the re-check makes sense
 * only after the other two.
 */
export function setupSteps(facts: SetupFacts): SetupStep[] {
  return [rcloneStep(facts), fuseStep(facts), recheckStep(facts)];
}

function rcloneStep(facts: SetupFacts): SetupStep {
  const { usesNfs, canFuseMount, support, versionError } = facts;
  const isUncertain = support.supported === null;
  const isFine = canFuseMount || usesNfs;
  // A warning still counts as usable. An rclone on a Mac with macFUSE whose version output is
  // missing has `supported` null and `canFuseMount` true, so this step warns while the whole setup
  // is ready.
  const isWarned = !usesNfs && isUncertain && support.issue !== null;
  // Help appears for an rclone that is absent, unfit or of unknown ability. With NFS it is left
  // out, because the present build already serves and need not be replaced.
  const help = !usesNfs && (!isFine || isUncertain) ? installHelp(facts) : { commands: [], notes: [] };
  return {
    id: 'rclone',
    title: 'Install rclone',
    status: !isFine ? 'todo' : isWarned ? 'warning' : 'done',
    description: describeRclone(facts),
    commands: help.commands,
    links: [
      { label: 'rclone install guide', url: setupLinks.rcloneGuide },
      { label: 'rclone downloads', url: setupLinks.rcloneDownloads },
    ],
    notes: [...(versionError ? [`Running “rclone version” failed: ${versionError}`] : []), ...help.notes],
  };
}

function describeRclone({ rclonePath, bundled, version, usesNfs, support }: SetupFacts): string {
  if (!rclonePath) return 'rclone was not found on the PATH Corvane started with.';
  const place = bundled ? 'included with Corvane' : `found at ${rclonePath}`;
  // With NFS, the build's issue gives way to this sentence, as the guide then asks for no other
  // build. Otherwise a null issue is dropped by the filter below.
  const more = usesNfs ? "It mounts through macOS's built-in NFS client." : support.issue;
  return [`${version ?? 'rclone'} ${place}.`, more].filter(Boolean).join(' ');
}

const reopen = 'Quit and reopen Corvane after installing so it sees the updated PATH.';

function installHelp({ platform, arch, isHomebrew }: SetupFacts): Pick<SetupStep, 'commands' | 'notes'> {
  if (platform === 'darwin') {
    // Offered only for a Homebrew path, and before the download: if that build stayed, its folder
    // could come earlier on PATH and hide the new one.
    const removal: SetupCommand = {
      label: 'Remove the Homebrew build (it cannot mount)',
      command: 'brew uninstall rclone',
      shell: 'zsh',
    };
    return {
      commands: [...(isHomebrew ? [removal] : []), ...macRcloneCommands(arch)],
      notes: [
        `Do not use \`brew install rclone\`: ${shownAddress('https://rclone.org/')} states the Homebrew build does not support \`rclone mount\`.`,
        'Downloading with curl avoids the macOS Gatekeeper “developer cannot be verified” prompt that a browser download triggers.',
        reopen,
      ],
    };
  }
  if (platform === 'win32') {
    return {
      commands: [
        {
          label: 'Install with winget (PowerShell)',
          command: 'winget install Rclone.Rclone',
          shell: 'powershell',
        },
        { label: 'Verify in a new terminal', command: 'rclone version', shell: 'powershell' },
      ],
      notes: [
        `Or download the Windows zip from ${shownAddress(setupLinks.rcloneDownloads)}, extract rclone.exe and put its folder on PATH.`,
        reopen,
      ],
    };
  }
  // An unknown platform gets no commands, only the note about reopening.
  if (platform !== 'linux') return { commands: [], notes: [reopen] };
  return {
    commands: [
      {
        label: 'Official install script',
        command: `sudo -v ; curl ${setupLinks.rcloneScript} | sudo bash`,
        shell: 'bash',
      },
      { label: 'Verify', command: 'rclone version', shell: 'bash' },
    ],
    notes: ['Distribution packages also work but can be older than the current release.', reopen],
  };
}

/**
 * Node calls Intel `x64` where rclone's archives say `amd64`, so whatever is not `arm64` becomes
 * `amd64`. For `arm64` the archive is rclone-current-osx-arm64.zip.
 */
export function macRcloneCommands(arch: string): SetupCommand[] {
  const build = `osx-${arch === 'arm64' ? 'arm64' : 'amd64'}`;
  const archive = `rclone-current-${build}.zip`;
  // These form one sequence for a single terminal. The download lands in the home folder, "Unpack"
  // enters the extracted folder, whose name holds a version and so needs the `*`, and the bare
  // `rclone` in the next command is found only from there. "Clean up" has to step out with `cd ..`
  // before it can match and delete that folder and the archive.
  const commands: [label: string, command: string][] = [
    ['Download the official build', `cd && curl -O ${setupLinks.rcloneCurrent}${archive}`],
    ['Unpack', `unzip -a ${archive} && cd rclone-*-${build}`],
    ['Install to /usr/local/bin', 'sudo mkdir -p /usr/local/bin && sudo mv rclone /usr/local/bin/'],
    ['Clean up', `cd .. && rm -rf rclone-*-${build} ${archive}`],
    ['Verify (look for “go/tags: cmount”)', 'rclone version'],
  ];
  return commands.map(([label, command]) => ({ label, command, shell: 'zsh' }));
}

function fuseStep(facts: SetupFacts): SetupStep {
  const { platform, fuse, usesNfs } = facts;
  // NFS needs no driver, so the step is done even when no FUSE layer was found.
  const isDone = fuse.ready || usesNfs;
  // Built on each call because the macOS title depends on `usesNfs`. Platforms without an entry
  // get the neutral title below.
  const titles: Partial<Record<NodeJS.Platform, string>> = {
    darwin: usesNfs ? 'macFUSE (optional)' : 'Install macFUSE (or FUSE-T)',
    win32: 'Install WinFsp',
    linux: 'Install FUSE 3',
  };
  return {
    id: 'fuse',
    title: titles[platform] ?? 'Filesystem driver',
    status: isDone ? 'done' : 'todo',
    description: usesNfs
      ? `Not needed: Corvane mounts through macOS's built-in NFS client. ${fuse.detail} Install macFUSE or FUSE-T only if you prefer a FUSE mount.`
      : fuse.detail,
    links: fuseLinks[platform] ?? [],
    ...(isDone ? { commands: [], notes: [] } : fuseHelp(platform)),
  };
}

/**
 * Unlike the commands and notes, the links are shown whether or not the step is done.
 */
const fuseLinks: Partial<Record<NodeJS.Platform, SetupStep['links']>> = {
  darwin: [
    { label: 'macFUSE download', url: setupLinks.macFuse },
    { label: 'macFUSE setup guide', url: setupLinks.macFuseGuide },
    { label: 'FUSE-T (no kernel extension)', url: setupLinks.fuseT },
  ],
  win32: [{ label: 'WinFsp download', url: setupLinks.winFspReleases }],
  linux: [
    { label: 'libfuse project', url: setupLinks.libfuse },
    { label: 'rclone mount docs', url: setupLinks.rcloneMount },
  ],
};

/**
 * Reached only when no layer was found and NFS is not in use. On macOS that means rclone is absent
 * or does not support NFS mounts.
 */
function fuseHelp(platform: NodeJS.Platform): Pick<SetupStep, 'commands' | 'notes'> {
  if (platform === 'darwin') {
    return {
      commands: [
        {
          label: 'FUSE-T via its Homebrew tap (optional alternative)',
          command: 'brew install macos-fuse-t/homebrew-cask/fuse-t',
          shell: 'zsh',
        },
      ],
      notes: [
        `Download the macFUSE installer from ${shownAddress(setupLinks.macFuse)} and run it. The installer is signed and notarized; you do not need to disable Gatekeeper or SIP.`,
        'On macOS 15.4 or later macFUSE also offers an FSKit backend that runs in user space with no kernel extension. If an rclone mount fails with it, use the kernel backend below or FUSE-T.',
        'With the kernel backend on Apple Silicon (first use only): System Settings → Privacy & Security → Enable System Extensions…, shut down, hold the power button to open Recovery → Startup Security Utility → Security Policy → Reduced Security with “Allow user management of kernel extensions from identified developers”, restart, then click Allow in Privacy & Security and restart again.',
        'Alternative: FUSE-T is kext-less and can be installed from fuse-t.org.',
      ],
    };
  }
  if (platform === 'win32') {
    return {
      commands: [
        {
          label: 'Install with winget (PowerShell)',
          command: 'winget install -e --id WinFsp.WinFsp',
          shell: 'powershell',
        },
      ],
      notes: [
        `Or run the WinFsp .msi from ${shownAddress(setupLinks.winFspReleases)}. The default features are enough for rclone mount.`,
      ],
    };
  }
  if (platform !== 'linux') return { commands: [], notes: [] };
  // Alternatives, one for each family of distributions, and not a sequence like the macOS commands
  // for rclone.
  return {
    commands: [
      { label: 'Debian / Ubuntu', command: 'sudo apt install fuse3', shell: 'bash' },
      { label: 'Fedora / RHEL', command: 'sudo dnf install fuse3', shell: 'bash' },
      { label: 'Arch', command: 'sudo pacman -S fuse3', shell: 'bash' },
    ],
    notes: [
      'On recent Ubuntu, “fusermount3: mount failed: Permission denied” can come from AppArmor; rclone documents `sudo aa-disable /usr/bin/fusermount3` as a workaround.',
    ],
  };
}

/**
 * Depends on `ready` alone and not on the statuses of the other steps, so a warning about rclone
 * does not hold it back.
 */
function recheckStep({ ready }: SetupFacts): SetupStep {
  return {
    id: 'recheck',
    title: 'Re-check and mount',
    status: ready ? 'done' : 'todo',
    description: ready
      ? 'Everything Virtual Drive needs is installed. Open Virtual drive from a bucket to mount it (read-only by default).'
      : 'After installing, quit and reopen Corvane if you changed PATH, complete any OS approval or restart, then press Re-check.',
    commands: [],
    links: [],
    notes: [
      'Corvane never downloads or runs these installers for you, and never installs kernel extensions.',
    ],
  };
}

/** One thing that the user does to get drives on this computer. */
export interface SetupStep {
  id: 'rclone' | 'fuse' | 'recheck';
  title: string;
  status: 'done' | 'warning' | 'todo';
  description: string;
  /** For the user to copy. Corvane runs none of them. */
  commands: SetupCommand[];
  links: { label: string; url: string }[];
  notes: string[];
}

export interface SetupCommand {
  label: string;
  command: string;
  shell: 'zsh' | 'powershell' | 'bash';
}

/** What makes drives appear as folders, as far as this computer has it. */
export interface FuseLayerStatus {
  ready: boolean;
  provider: 'macFUSE' | 'FUSE-T' | 'WinFsp' | 'FUSE 3' | 'FUSE 2' | null;
  /** What was found or is missing, for the user. */
  detail: string;
  /** Where it was looked for. */
  checked: string[];
}

/** How a drive is served: through FUSE, or through macOS's own NFS client. */
export type MountMethod = 'mount' | 'nfsmount';

/** What this computer has for drives and what it lacks, with the steps that lead there. */
export interface SetupReport {
  platform: 'darwin' | 'win32' | 'linux' | 'other';
  platformLabel: string;
  arch: string;
  osVersion: string | null;
  rclone: {
    installed: boolean;
    path: string | null;
    version: string | null;
    buildTags: string[] | null;
    source: 'homebrew' | 'other' | null;
    /** Null when that is not known. */
    mountSupported: boolean | null;
    issue: string | null;
  };
  fuse: FuseLayerStatus;
  ready: boolean;
  mountMethod: MountMethod | null;
  steps: SetupStep[];
  /** ISO text in UTC. */
  checkedAt: string;
}

/** Whether a drive can be mounted, and what that takes. */
export interface PrerequisiteStatus {
  success: true;
  ready: boolean;
  rclonePath: string | null;
  /** It is the copy that came with Corvane. */
  rcloneBundled: boolean;
  fuseReady: boolean;
  platform: string;
  requirement: string;
  missing: string[];
  installUrl: string;
  fuseInstallUrl: string;
  /** Missing when the report could not be made. */
  setup?: SetupReport;
  mountMethod?: MountMethod | null;
}

const officialHosts = [
  'rclone.org',
  'downloads.rclone.org',
  'macfuse.github.io',
  'osxfuse.github.io',
  'www.fuse-t.org',
  'winfsp.dev',
];
const officialProjects = ['macfuse', 'osxfuse', 'winfsp', 'libfuse', 'macos-fuse-t', 'rclone'];

/** Whether an address leads to a page of those who make what drives need. No other is offered to the user. */
export function isOfficialSetupUrl(address: string): boolean {
  const url = URL.parse(address);
  if (url?.protocol !== 'https:') return false;
  if (url.host !== 'github.com') return officialHosts.includes(url.host);
  return officialProjects.some((project) => url.pathname.startsWith(`/${project}/`));
}

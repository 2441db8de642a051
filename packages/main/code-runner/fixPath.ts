/**
 * Repairs the search path for tools: a program started from the desktop does not get the one of the user's shell.
 * On macOS the usual folders come in front, on Windows the AWS CLI's at the end; elsewhere nothing is missing.
 */
export function fixPath(
  platform: NodeJS.Platform = process.platform,
  env: NodeJS.ProcessEnv = process.env,
): void {
  const path = env.PATH ?? '';
  if (platform === 'darwin') {
    env.PATH = [...missing(path, ':', macFolders(env.HOME)).reverse(), path].filter(Boolean).join(':');
    console.log('[fixPath] Updated PATH (macOS):', env.PATH);
  } else if (platform === 'win32') {
    console.log('[fixPath] Current PATH (Windows):', path);
    env.PATH = [path, ...missing(path, ';', windowsFolders)].filter(Boolean).join(';');
    console.log('[fixPath] Updated PATH (Windows):', env.PATH);
  }
}

/** The later a folder stands here, the earlier it is searched. */
function macFolders(home: string | undefined): string[] {
  return [
    '/usr/local/bin',
    '/usr/bin',
    '/bin',
    '/usr/sbin',
    '/sbin',
    '/opt/homebrew/bin',
    '/opt/local/bin',
    ...(home ? [`${home}/.local/bin`, `${home}/bin`] : []),
  ];
}

const windowsFolders = ['C:\\Program Files\\Amazon\\AWSCLIV2', 'C:\\Program Files (x86)\\Amazon\\AWSCLIV2'];

function missing(path: string, separator: string, folders: string[]): string[] {
  const present = new Set(path.split(separator));
  return folders.filter((folder) => !present.has(folder));
}

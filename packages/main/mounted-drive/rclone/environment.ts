const passedOn = [
  'PATH',
  'Path',
  'HOME',
  'USERPROFILE',
  'TMPDIR',
  'TEMP',
  'TMP',
  'SystemRoot',
  'WINDIR',
  'LANG',
  // Where the system keeps its certificates, if that is not the usual place.
  'SSL_CERT_FILE',
  'SSL_CERT_DIR',
];

/** What stands for a file that is empty. */
export const nullDevice = (platform = process.platform) => (platform === 'win32' ? 'NUL' : '/dev/null');

/** What every rclone starts with: neither the user's keys for AWS nor what they have set up for rclone. */
export function baseRcloneEnvironment(
  platform: NodeJS.Platform = process.platform,
  env: NodeJS.ProcessEnv = process.env,
): Record<string, string> {
  const own = passedOn.flatMap((name) => (env[name] === undefined ? [] : [[name, env[name]]]));
  return { ...Object.fromEntries(own), RCLONE_CONFIG: nullDevice(platform) };
}

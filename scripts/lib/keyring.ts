import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { runWhole } from './processes.ts';

// Without the setting, browsers would start accessibility services, which nobody needs in there.
const unlockAndRun = `
  export ACCESSIBILITY_ENABLED=0
  printf test | XDG_DATA_HOME="$0" gnome-keyring-daemon --unlock --components=secrets --control-directory="$0" >/dev/null
  exec "$@"`;

/**
 * Runs a command with a keyring of its own, which is unlocked and thrown away afterwards. Only Linux lets a command
 * have one; on other systems it is the user's.
 */
export async function runWithKeyring(command: string[]): Promise<number> {
  if (process.platform !== 'linux') return runWhole(command);
  const folder = mkdtempSync(join(tmpdir(), 'corvane-keyring-'));
  try {
    return await runWhole(['dbus-run-session', '--', 'sh', '-c', unlockAndRun, folder, ...command]);
  } finally {
    rmSync(folder, { recursive: true, force: true });
  }
}

import { execFile } from 'node:child_process';
import { readFile } from 'node:fs/promises';
import { promisify } from 'node:util';

type Read = (path: string) => Promise<string>;
/** Answers what a program prints. */
type Ask = (program: string, args: string[]) => Promise<string>;

export interface HardwareIdOptions {
  platform?: NodeJS.Platform;
  read?: Read;
  ask?: Ask;
}

/** What the system calls this computer, whatever is built into it; nothing where it has no name for it. */
export async function readHardwareId(options: HardwareIdOptions = {}): Promise<string | undefined> {
  const {
    platform = process.platform,
    read = (path) => readFile(path, 'utf8'),
    ask = async (program, args) => (await promisify(execFile)(program, args, { windowsHide: true })).stdout,
  } = options;
  try {
    if (platform === 'darwin') return await onMacOS(ask);
    if (platform === 'win32') return await onWindows(ask);
    return await onLinux(read);
  } catch (error) {
    console.warn('[machine-id] The system does not tell which computer this is', error);
    return undefined;
  }
}

async function onMacOS(ask: Ask): Promise<string | undefined> {
  const device = await ask('/usr/sbin/ioreg', ['-rd1', '-c', 'IOPlatformExpertDevice']);
  return /"IOPlatformUUID" = "([^"]+)"/.exec(device)?.[1];
}

async function onWindows(ask: Ask): Promise<string | undefined> {
  const registry = `${process.env.SystemRoot ?? 'C:\\Windows'}\\System32\\reg.exe`;
  const key = 'HKLM\\SOFTWARE\\Microsoft\\Cryptography';
  const value = await ask(registry, ['query', key, '/v', 'MachineGuid', '/reg:64']);
  return /MachineGuid\s+REG_SZ\s+(\S+)/.exec(value)?.[1];
}

async function onLinux(read: Read): Promise<string | undefined> {
  const id = await read('/etc/machine-id').catch(() => read('/var/lib/dbus/machine-id'));
  // While a system is set up, the file is empty or says so.
  return /^[\da-f]{32}$/.exec(id.trim())?.[0];
}

import { execFile } from 'node:child_process';
import { promisify } from 'node:util';

/** How the system is set to reach HTTPS servers, where not directly. */
export interface SystemProxy {
  /** Such as http://proxy.example.com:8080. */
  url?: string;
  /** The address of a script that chooses the proxy for each server. */
  script?: string;
}

interface Source {
  program: string;
  args: string[];
  /** Finds a value in what the program prints. */
  valueIn(name: string, output: string): string;
  read(value: (name: string) => string): { proxy: string; script: string };
}

const registryKey = 'HKCU\\Software\\Microsoft\\Windows\\CurrentVersion\\Internet Settings';

const onWindows: Source = {
  program: `${process.env.SystemRoot ?? 'C:\\Windows'}\\System32\\reg.exe`,
  args: ['query', registryKey],
  valueIn: (name, output) => new RegExp(`^ *${name} +REG_\\w+ +(.*?)\\s*$`, 'm').exec(output)?.[1] ?? '',
  read(value) {
    const server = value('ProxyServer');
    // One for all protocols, or a list such as http=proxy:80;https=proxy:443.
    const proxy = server.includes('=') ? (/(?:^|;)https=([^;]+)/.exec(server)?.[1] ?? '') : server;
    return { proxy: value('ProxyEnable') === '0x1' ? proxy : '', script: value('AutoConfigURL') };
  },
};

const onMacOS: Source = {
  program: '/usr/sbin/scutil',
  args: ['--proxy'],
  valueIn: (name, output) => new RegExp(`^ *${name} : (.*)$`, 'm').exec(output)?.[1] ?? '',
  read: (value) => ({
    proxy: value('HTTPSEnable') === '1' ? `${value('HTTPSProxy')}:${value('HTTPSPort') || 443}` : '',
    script: value('ProxyAutoConfigEnable') === '1' ? value('ProxyAutoConfigURLString') : '',
  }),
};

const onLinux: Source = {
  program: 'gsettings',
  args: ['list-recursively', 'org.gnome.system.proxy'],
  valueIn: (name, output) =>
    new RegExp(`^org\\.gnome\\.system\\.proxy${name} '?(.*?)'?$`, 'm').exec(output)?.[1] ?? '',
  read(value) {
    const protocol = value('.https host') ? '.https' : '.http';
    const host = value(`${protocol} host`);
    const isManual = value(' mode') === 'manual' && host;
    return {
      proxy: isManual ? `${host}:${value(`${protocol} port`)}` : '',
      script: value(' mode') === 'auto' ? value(' autoconfig-url') : '',
    };
  },
};

const sources: Partial<Record<NodeJS.Platform, Source>> = { darwin: onMacOS, win32: onWindows };

type Run = (program: string, args: string[]) => Promise<{ stdout: string }>;

const runHidden: Run = (program, args) =>
  promisify(execFile)(program, args, { windowsHide: true, timeout: 5000 });

/** Looks up the proxy of the system, which this program does not follow by itself. Fails when that cannot be read. */
export async function findSystemProxy(
  platform: NodeJS.Platform = process.platform,
  run = runHidden,
): Promise<SystemProxy> {
  const { program, args, valueIn, read } = sources[platform] ?? onLinux;
  const { stdout } = await run(program, args).catch((error) => {
    // Where neither the program nor what it was asked for is there, nothing is set.
    if (error.code === 'ENOENT' || typeof error.code === 'number') return { stdout: '' };
    throw error;
  });
  const { proxy, script } = read((name) => valueIn(name, stdout));
  const url = proxy && !proxy.includes('://') ? `http://${proxy}` : proxy;
  return { ...(url && { url }), ...(script && { script }) };
}

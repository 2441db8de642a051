/*
 * Checks how the printed output of reg, scutil and gsettings becomes a proxy address or the
 * address of a script. The table hands findSystemProxy a runner that returns prepared text, so the
 * parsing for each platform runs on any machine. Failing runners then separate missing settings
 * from real errors, and the last test starts the real program.
 */
import { expect, test } from 'vitest';
import { findSystemProxy } from './systemProxy.ts';

/**
 * The closing \r stands for the Windows line ending, which must not end up in the value before it.
 */
const registry = (values: string) => `
HKEY_CURRENT_USER\\Software\\Microsoft\\Windows\\CurrentVersion\\Internet Settings
    User Agent    REG_SZ    Mozilla/4.0
${values}\r

HKEY_CURRENT_USER\\Software\\Microsoft\\Windows\\CurrentVersion\\Internet Settings\\Zones
`;
/**
 * The script address is there in every mode, so a result shows that the mode decided. With an
 * empty https host, the manual case falls back to the http entries and gives proxy.test:8080.
 */
const gnome = (mode: string) => `org.gnome.system.proxy autoconfig-url 'http://wpad/proxy.pac'
org.gnome.system.proxy ignore-hosts ['localhost', '127.0.0.0/8', '::1']
org.gnome.system.proxy mode '${mode}'
org.gnome.system.proxy.http host 'proxy.test'
org.gnome.system.proxy.http port 8080
org.gnome.system.proxy.https host ''
org.gnome.system.proxy.https port 0
`;

test.each([
  [
    'win32',
    registry('    ProxyEnable    REG_DWORD    0x1\r\n    ProxyServer    REG_SZ    proxy.test:8080'),
    { url: 'http://proxy.test:8080' },
  ],
  [
    'win32',
    registry(
      '    ProxyEnable    REG_DWORD    0x1\r\n    ProxyServer    REG_SZ    http=a.test:80;https=b.test:443',
    ),
    { url: 'http://b.test:443' },
  ],
  [
    'win32',
    registry('    ProxyEnable    REG_DWORD    0x0\r\n    ProxyServer    REG_SZ    proxy.test:8080'),
    {},
  ],
  [
    'win32',
    registry('    AutoConfigURL    REG_SZ    http://wpad/proxy.pac'),
    { script: 'http://wpad/proxy.pac' },
  ],
  [
    'darwin',
    '<dictionary> {\n  HTTPSEnable : 1\n  HTTPSPort : 8080\n  HTTPSProxy : proxy.test\n}\n',
    { url: 'http://proxy.test:8080' },
  ],
  [
    'darwin',
    '<dictionary> {\n  HTTPSEnable : 0\n  ProxyAutoConfigEnable : 1\n  ProxyAutoConfigURLString : http://wpad/proxy.pac\n}\n',
    { script: 'http://wpad/proxy.pac' },
  ],
  ['linux', gnome('manual'), { url: 'http://proxy.test:8080' }],
  ['linux', gnome('auto'), { script: 'http://wpad/proxy.pac' }],
  ['linux', gnome('none'), {}],
] as const)('reads the proxy that %s is set to', async (platform, stdout, proxy) => {
  expect(await findSystemProxy(platform, async () => ({ stdout }))).toEqual(proxy);
});

test('a desktop without such settings has none, and one that cannot tell them says so', async () => {
  // A string code means that the program could not be run, a number is its exit code. ENOENT and 1
  // count as nothing set, while EACCES is passed on.
  const fail = (code: string | number) => () => Promise.reject(Object.assign(new Error(`${code}`), { code }));
  expect(await findSystemProxy('linux', fail('ENOENT'))).toEqual({});
  expect(await findSystemProxy('linux', fail(1))).toEqual({});
  await expect(findSystemProxy('linux', fail('EACCES'))).rejects.toThrow('EACCES');
});

// What comes back depends on the machine, so only its type is checked.
test.runIf(process.platform === 'linux')('asks the system itself', async () => {
  expect(await findSystemProxy()).toBeTypeOf('object');
});

import { type ChildProcess, execFileSync, spawn } from 'node:child_process';
import { once } from 'node:events';
import { chmodSync, chownSync, existsSync, mkdirSync, readFileSync, statSync, writeFileSync } from 'node:fs';
import { connect, createServer } from 'node:net';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { onTestFinished } from 'vitest';
import { makeCertificate } from './certificates.ts';
import { temporaryFolder } from './temporaryFolder.ts';

/** The servers run as root only: `npm test` installs them then. */
export const hasFileServers =
  process.getuid?.() === 0 && existsSync('/usr/sbin/sshd') && existsSync('/usr/sbin/vsftpd');

/** A port that was free a moment ago. */
async function freePort(): Promise<number> {
  const server = createServer().listen(0, '127.0.0.1');
  await once(server, 'listening');
  const { port } = server.address() as { port: number };
  await once(server.close(), 'close');
  return port;
}

/** Starts a server for the length of the test, and answers once it takes connections. */
async function serve(port: number, program: string, ...args: string[]): Promise<ChildProcess> {
  const server = spawn(program, args, { stdio: 'ignore' });
  onTestFinished(async () => {
    if (server.exitCode !== null || server.signalCode !== null) return;
    const ended = once(server, 'exit');
    server.kill('SIGKILL');
    await ended;
  });
  for (const end = Date.now() + 30_000; Date.now() < end; await wait(50)) {
    const socket = connect(port, '127.0.0.1');
    const isOpen = await once(socket, 'connect').then(
      () => true,
      () => false,
    );
    socket.destroy();
    if (isOpen) return server;
  }
  throw new Error(`${program} did not start.`);
}

/** An OpenSSH server for who has the private key. `changeKey` starts it anew with another key of its own. */
export async function startSftp() {
  const folder = temporaryFolder();
  const makeKey = (name: string) => {
    const path = join(folder, name);
    execFileSync('ssh-keygen', ['-q', '-t', 'ed25519', '-N', '', '-f', path]);
    return path;
  };
  const port = await freePort();
  const privateKeyPath = makeKey('user');
  mkdirSync('/run/sshd', { recursive: true });
  const start = async (hostKey: string) => {
    const config = join(folder, `${hostKey}.conf`);
    writeFileSync(
      config,
      `Port ${port}
ListenAddress 127.0.0.1
HostKey ${makeKey(hostKey)}
AuthorizedKeysFile ${privateKeyPath}.pub
PermitRootLogin yes
StrictModes no
UsePAM no
PidFile none
Subsystem sftp internal-sftp
`,
    );
    return await serve(port, '/usr/sbin/sshd', '-D', '-f', config);
  };
  let server = await start('first');
  return {
    port,
    privateKeyPath,
    async changeKey() {
      const ended = once(server, 'exit');
      server.kill('SIGKILL');
      await ended;
      server = await start('second');
    },
  };
}

/** A WebDAV server of a folder, for the user "me" with the password "secret". */
export async function startWebDav(folder: string): Promise<string> {
  const port = await freePort();
  const address = `127.0.0.1:${port}`;
  await serve(
    port,
    'rclone',
    'serve',
    'webdav',
    folder,
    '--addr',
    address,
    // Otherwise it would not see what changes in the folder itself.
    '--dir-cache-time',
    '0s',
    '--user',
    'me',
    '--pass',
    'secret',
  );
  return `http://${address}`;
}

/** An FTPS server of a folder, for anybody, and the certificate to trust for it. */
export async function startFtps(folder: string) {
  const settings = temporaryFolder();
  const port = await freePort();
  const { cert, key } = makeCertificate({ name: 'files', hosts: ['localhost'], ca: true });
  const certificate = join(settings, 'certificate.pem');
  writeFileSync(certificate, `${cert}\n${key}`);
  // It lets nobody in where they could change the top folder, and writes as the user "ftp".
  const ftp = readFileSync('/etc/passwd', 'utf8').match(/^ftp:[^:]*:(\d+):(\d+)/m)!;
  const open = join(folder, 'open');
  mkdirSync(open, { recursive: true });
  chownSync(open, Number(ftp[1]), Number(ftp[2]));
  for (const each of [folder, settings]) chmodSync(each, statSync(each).mode | 0o055);
  const config = join(settings, 'vsftpd.conf');
  writeFileSync(
    config,
    `listen=YES
listen_address=127.0.0.1
listen_port=${port}
background=NO
anonymous_enable=YES
anon_root=${folder}
write_enable=YES
anon_upload_enable=YES
anon_mkdir_write_enable=YES
anon_other_write_enable=YES
anon_umask=022
ssl_enable=YES
allow_anon_ssl=YES
force_anon_logins_ssl=YES
force_anon_data_ssl=YES
require_ssl_reuse=NO
ssl_ciphers=HIGH
rsa_cert_file=${certificate}
seccomp_sandbox=NO
`,
  );
  await serve(port, '/usr/sbin/vsftpd', config);
  return { port, certificate };
}

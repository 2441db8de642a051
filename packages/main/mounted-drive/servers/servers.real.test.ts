/*
 * Runs the server requests from end to end against real SFTP, WebDAV and FTPS servers, and checks
 * both the answers and the files that end up on the server. Each test starts a program of its own,
 * with an empty folder to mount into, and ends it when the test finishes. The SFTP and FTPS mounts
 * run only where the file servers for them are present. The last cases need no server, as their
 * input is refused before any connection.
 */
import { once } from 'node:events';
import { readFileSync } from 'node:fs';
import { appendFile, mkdir, readdir, readFile, writeFile } from 'node:fs/promises';
import { createServer } from 'node:net';
import { join } from 'node:path';
import type { ServerRequest } from '@corvane/bridge/mounted-drive/servers.ts';
import { expect, onTestFinished, test, vi } from 'vitest';
import { hasFileServers, startFtps, startSftp, startWebDav } from '../../../../test/support/fileServers.ts';
import { temporaryFolder } from '../../../../test/support/temporaryFolder.ts';
import { TestDrives } from '../testDrives.ts';

function startProgram() {
  const program = new TestDrives({ accessKeyId: 'KEY', secretAccessKey: 'secret' }, 'http://127.0.0.1:9');
  onTestFinished(() => program.end());
  const { api, folder } = program;
  return {
    ...{ program, api, folder },
    // A reserved word cannot be a variable, so the tests keep this one in the rest object and call
    // run.try.
    try: (server: ServerRequest) => api.externalProtocolTest(server),
    // Writable has to be said outright, since a request without readOnly is mounted read-only.
    mount: (server: ServerRequest, readOnly = false) =>
      api.externalProtocolStart({ ...server, mountPath: folder, readOnly, confirm: true }),
    unmount: (force = false) => api.externalProtocolStop({ mountPath: folder, force, confirm: true }),
  };
}

test.runIf(hasFileServers)(
  'an SFTP server is mounted once its key is agreed to, and not with another one',
  async () => {
    const home = temporaryFolder();
    const files = temporaryFolder();
    // Has to come before the program starts: HostKeys takes the home folder once, in its
    // constructor. With an empty home, no known_hosts of the user can vouch for the server.
    vi.stubEnv('HOME', home);
    onTestFinished(() => void vi.unstubAllEnvs());
    await writeFile(join(files, 'old.txt'), 'old');
    const { port, privateKeyPath, changeKey } = await startSftp();
    const { program, mount, unmount, folder, ...run } = startProgram();
    const server: ServerRequest = {
      ...{ protocol: 'sftp', host: 'localhost', port, username: 'root', privateKeyPath, remotePath: files },
    };
    const refusal = await run.try(server);
    expect(refusal).toMatchObject({ code: 'UNKNOWN_HOST_KEY', hostKey: expect.stringMatching(/^SHA256:/) });
    const { hostKey } = refusal as { hostKey: string };
    // Another fingerprint than the one shown counts as no agreement, and nothing is remembered.
    expect(await run.try({ ...server, hostKey: 'SHA256:other' })).toMatchObject({ code: 'UNKNOWN_HOST_KEY' });
    // This agreement is written to the program's own file, which is why the mount below needs no
    // hostKey.
    expect(await run.try({ ...server, hostKey })).toMatchObject({
      success: true,
      entries: [{ name: 'old.txt' }],
    });
    expect(await mount(server)).toMatchObject({ success: true, mount: { label: 'localhost' } });
    await writeFile(join(folder, 'new.txt'), 'mine');
    // An unmount that is not forced waits for uploads, so the new file can be read on the server
    // right after it.
    expect(await unmount()).toEqual({ success: true, pendingUploads: 0 });
    expect(await readFile(join(files, 'new.txt'), 'utf8')).toBe('mine');
    await changeKey();
    expect(await mount(server)).toMatchObject({ code: 'HOST_KEY_CHANGED' });

    // What the user's own programs know needs no question.
    const known = readFileSync(join(program.home, 'virtual-drive-known-hosts'), 'utf8');
    await mkdir(join(home, '.ssh'));
    await appendFile(join(home, '.ssh', 'known_hosts'), known);
    // The copied lines hold the key from before the change, so the server still shows another key
    // of a type that is known.
    expect(await mount(server)).toMatchObject({ code: 'HOST_KEY_CHANGED' });
  },
);

test('what a killed drive has left goes to its WebDAV server later, beside what was changed there', async () => {
  const files = temporaryFolder();
  for (const name of ['own.txt', 'shared.txt']) await writeFile(join(files, name), 'old');
  const server: ServerRequest = {
    ...{ protocol: 'webdav', url: await startWebDav(files), username: 'me', password: 'secret' },
  };
  const { program, api, mount, folder, ...run } = startProgram();
  // The label of a WebDAV server is the host of its URL, here 127.0.0.1.
  expect(await run.try({ ...server, password: 'wrong' })).toMatchObject({
    error: '127.0.0.1 has refused the user name, the password or the key.',
  });
  await mount(server);
  for (const name of ['own.txt', 'shared.txt', 'new.txt']) await writeFile(join(folder, name), 'mine');
  await program.untilNoted(3);
  // SIGKILL cannot be caught, so the drive has no chance to finish its uploads, and all three
  // files are still counted as unsent below.
  process.kill(program.pid, 'SIGKILL');
  await expect.poll(() => program.told).toHaveLength(1);
  expect(await api.externalProtocolStatus()).toMatchObject({ mounts: [], unsent: [{ count: 3 }] });
  // The drive saw "old" with 3 bytes, and "colleague" has 9. The sizes differ, so the waiting file
  // gets a name of its own. The untouched own.txt still matches what was seen and is replaced.
  await writeFile(join(files, 'shared.txt'), 'colleague');
  expect(await mount(server)).toMatchObject({ success: true });
  // Read right after the mount has answered, so the waiting files must have been sent by then.
  const names = await readdir(files);
  const beside = names.find((name) => name.startsWith('shared.local-'))!;
  const read = (name: string) => readFile(join(files, name), 'utf8');
  expect(await Promise.all(['own.txt', 'new.txt', 'shared.txt', beside].map(read))).toEqual([
    'mine',
    'mine',
    'colleague',
    'mine',
  ]);
  // The three names and the one beside: nothing was sent twice.
  expect(names).toHaveLength(4);
});

test.runIf(hasFileServers)('an FTPS server is mounted when its certificate is trusted', async () => {
  const files = temporaryFolder();
  const { port, certificate } = await startFtps(files);
  const { mount, unmount, folder, ...run } = startProgram();
  const server: ServerRequest = {
    ...{
      protocol: 'ftps',
      host: 'localhost',
      port,
      username: 'anonymous',
      password: 'me',
      remotePath: 'open',
    },
  };
  // The certificate is not trusted yet, so this fails although the login is right.
  expect(await run.try(server)).toMatchObject({
    error: 'The certificate of localhost is not trusted by this computer.',
  });
  // rclone, a Go program, reads trusted certificates from the file named here. Each run is a new
  // process, so the next mount sees it without a restart of the program.
  vi.stubEnv('SSL_CERT_FILE', certificate);
  onTestFinished(() => void vi.unstubAllEnvs());
  expect(await mount(server)).toEqual({ success: true, mount: expect.anything() });
  await writeFile(join(folder, 'new.txt'), 'mine');
  expect(await unmount()).toEqual({ success: true, pendingUploads: 0 });
  expect(await readFile(join(files, 'open', 'new.txt'), 'utf8')).toBe('mine');
});

test('a server that says nothing, and a folder that is not empty, each have their sentence', async () => {
  // Accepts connections and never sends the greeting that an FTP client waits for, so only
  // rclone's time limit ends the attempt. Port 0 picks a free port, which address() can tell only
  // once the server listens.
  const silent = createServer().listen(0, '127.0.0.1');
  onTestFinished(() => void silent.close());
  await once(silent, 'listening');
  const { port } = silent.address() as { port: number };
  const { mount, folder, ...run } = startProgram();
  const server: ServerRequest = {
    protocol: 'ftps',
    host: '127.0.0.1',
    port,
    username: 'me',
    password: 'secret',
  };
  expect(await run.try(server)).toMatchObject({ error: '127.0.0.1 does not answer.' });
  await writeFile(join(folder, '.hidden'), '');
  // The server is still silent, so this sentence also shows that the folder is checked before the
  // server is asked. Otherwise the answer would be that it does not answer.
  expect(await mount(server)).toMatchObject({
    error: 'Mount target must be empty so local files cannot be hidden',
  });
});

test.each([
  [{ protocol: 'nfs' }, 'Protocol must be SFTP, WebDAV, or FTPS'],
  [{ username: ' ' }, 'Username is required'],
  [{ password: '' }, 'SFTP requires a password or private-key file'],
  [{ protocol: 'ftps', password: '' }, 'FTPS password is required'],
  [{ host: 'sftp://host' }, 'Enter a valid host name without a URL scheme or path'],
  [{ port: 0 }, 'Port must be between 1 and 65535'],
  [{ protocol: 'webdav', url: 'http://host/' }, 'WebDAV requires HTTPS except on local loopback'],
  [
    { protocol: 'webdav', url: 'https://me@host/' },
    'WebDAV URL cannot embed credentials, a query string, or a fragment',
  ],
])('refuses %j', async (changes, error) => {
  // Passes every check as it stands, so each row is refused for its own changes alone. The WebDAV
  // rows keep host and port, which are not read for that protocol.
  const server = { protocol: 'sftp', host: 'localhost', port: 22, username: 'me', password: 'secret' };
  expect(await startProgram().try({ ...server, ...changes } as ServerRequest)).toMatchObject({ error });
});

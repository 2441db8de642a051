import { randomBytes, timingSafeEqual } from 'node:crypto';
import { readFileSync, rmSync } from 'node:fs';
import { connect, createServer, type Server, type Socket } from 'node:net';
import { join } from 'node:path';
import { replaceFile } from '../storage/replaceFile.ts';

/** Takes a later launch's arguments and working folder. */
export type OnLaunch = (args: string[], cwd: string) => void;

/** Where the running instance listens, and the token that only this user's programs can read. */
interface Door {
  address: string;
  token: string;
}

interface Launch {
  token: string;
  args: string[];
  cwd: string;
}

const TAKEN = 'taken';
const LONGEST_LAUNCH = 4 * 1024 * 1024;

const doorFile = (folder: string) => join(folder, 'instance.json');

/** Takes the launches for a folder from now on; only the holder of its lock may. Returns how to stop. */
export async function takeLaunches(folder: string, onLaunch: OnLaunch): Promise<() => void> {
  const token = randomBytes(32).toString('hex');
  const server = createServer((socket) => receive(socket, token, onLaunch)).unref();
  const stop = () => {
    rmSync(doorFile(folder), { force: true });
    server.close();
  };
  try {
    const door: Door = { address: await listen(server, folder), token };
    replaceFile(doorFile(folder), JSON.stringify(door));
  } catch (error) {
    stop();
    throw error;
  }
  return stop;
}

/** Passes a launch to the running instance. False when none can be reached or it did not confirm. */
export async function handOverLaunch(
  folder: string,
  { args, cwd, timeout }: { args: string[]; cwd: string; timeout: number },
): Promise<boolean> {
  let door: Door;
  try {
    door = JSON.parse(readFileSync(doorFile(folder), 'utf8'));
  } catch {
    return false;
  }
  return new Promise((resolve) => {
    const launch: Launch = { token: door.token, args, cwd };
    const socket = connect(door.address, () => socket.write(`${JSON.stringify(launch)}\n`));
    let answer = '';
    socket
      .setEncoding('utf8')
      .setTimeout(timeout, () => socket.destroy())
      .on('data', (chunk) => {
        answer += chunk;
      })
      .on('error', () => socket.destroy())
      .on('close', () => resolve(answer === TAKEN));
  });
}

function receive(socket: Socket, token: string, onLaunch: OnLaunch): void {
  let text = '';
  socket
    .unref()
    .setEncoding('utf8')
    .setTimeout(5000, () => socket.destroy())
    .on('error', () => socket.destroy())
    .on('data', (chunk) => {
      text += chunk;
      if (text.length > LONGEST_LAUNCH) socket.destroy();
      if (!text.endsWith('\n')) return;
      const launch = readLaunch(text, token);
      if (!launch) return socket.destroy();
      socket.end(TAKEN);
      onLaunch(launch.args, launch.cwd);
    });
}

function readLaunch(text: string, token: string): Launch | undefined {
  try {
    const launch: Launch = JSON.parse(text);
    return timingSafeEqual(Buffer.from(launch.token), Buffer.from(token)) ? launch : undefined;
  } catch {
    return undefined;
  }
}

async function listen(server: Server, folder: string): Promise<string> {
  const name = `corvane-${randomBytes(8).toString('hex')}`;
  if (process.platform === 'win32') return listenAt(server, `\\\\.\\pipe\\${name}`);
  const address = join(folder, 'instance.sock');
  // What a killed instance left behind.
  rmSync(address, { force: true });
  // The folder's path can be too long for a socket, or its disk may know none.
  return listenAt(server, address).catch(() => listenAt(server, `/tmp/${name}.sock`));
}

function listenAt(server: Server, address: string): Promise<string> {
  return new Promise((resolve, reject) => {
    server.once('error', reject).listen(address, () => {
      server.off('error', reject);
      resolve(address);
    });
  });
}

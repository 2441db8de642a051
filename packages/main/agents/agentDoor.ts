import { createHash, randomBytes, timingSafeEqual } from 'node:crypto';
import { chmodSync, mkdirSync, rmSync, writeFileSync } from 'node:fs';
import { createServer, type Server, type Socket } from 'node:net';
import { join } from 'node:path';
import type { AgentAnswer, AgentCall } from './agentTools.ts';

/** Where the launcher finds the address and the token. Only the user's own programs can read them. */
export const doorFiles = (userDataFolder: string) => {
  const folder = join(userDataFolder, 'mcp');
  return { folder, address: join(folder, 'address'), token: join(folder, 'token') };
};

/** The signal ends when the agent has given up, or the door closes. */
type OnCall = (call: AgentCall, signal: AbortSignal) => Promise<AgentAnswer>;

/** In bytes: a text with its frame. */
const longestCall = 2 * 1024 ** 2;
/** In milliseconds: how long a caller may take to say what it wants. */
const patience = 5000;
const mostCallers = 50;

/** A socket of this computer through which agents call, once they show the token. */
export class AgentDoor {
  readonly #files: ReturnType<typeof doorFiles>;
  readonly #onCall: OnCall;
  readonly #callers = new Set<Socket>();
  #server: Server | undefined;
  #token = '';

  constructor(userDataFolder: string, onCall: OnCall) {
    this.#files = doorFiles(userDataFolder);
    this.#onCall = onCall;
  }

  get isOpen(): boolean {
    return this.#server !== undefined;
  }

  async open(): Promise<void> {
    if (this.#server) return;
    const { folder, address } = this.#files;
    mkdirSync(folder, { recursive: true, mode: 0o700 });
    chmodSync(folder, 0o700);
    const server = createServer((socket) => this.#receive(socket)).unref();
    const at = await listen(server, folder);
    this.#server = server;
    this.renewToken();
    writePrivately(address, at);
  }

  /** Whoever is connected with the old one is shut out. */
  renewToken(): void {
    this.#token = randomBytes(32).toString('hex');
    writePrivately(this.#files.token, this.#token);
    this.#hangUp();
  }

  close(): void {
    this.#server?.close();
    this.#server = undefined;
    this.#hangUp();
    for (const path of [this.#files.address, this.#files.token]) rmSync(path, { force: true });
  }

  #hangUp(): void {
    for (const socket of this.#callers) socket.destroy();
  }

  #receive(socket: Socket): void {
    if (this.#callers.size >= mostCallers) {
      socket.destroy();
      return;
    }
    const end = new AbortController();
    this.#callers.add(socket);
    let text = '';
    let isHeard = false;
    socket
      .unref()
      .setEncoding('utf8')
      .setTimeout(patience, () => isHeard || socket.destroy())
      .on('error', () => socket.destroy())
      .on('close', () => {
        this.#callers.delete(socket);
        end.abort(new Error('The agent does not wait any more.'));
      })
      .on('data', async (chunk) => {
        if (isHeard) return;
        text += chunk;
        if (text.length > longestCall) socket.destroy();
        if (!text.endsWith('\n')) return;
        isHeard = true;
        const call = this.#readCall(text);
        // Whoever does not know the token learns nothing, not even that.
        if (!call) return socket.destroy();
        const answer = await this.#onCall(call, end.signal);
        if (!socket.destroyed) socket.end(`${JSON.stringify(answer)}\n`);
      });
  }

  #readCall(text: string): AgentCall | undefined {
    try {
      const { token, agent, tool, input } = JSON.parse(text);
      if (typeof token !== 'string' || !isSame(token, this.#token)) return undefined;
      return { agent: String(agent), tool: String(tool), input: Object(input) };
    } catch {
      return undefined;
    }
  }
}

const isSame = (one: string, other: string) => timingSafeEqual(digest(one), digest(other));
const digest = (text: string) => createHash('sha256').update(text).digest();

function writePrivately(path: string, text: string): void {
  rmSync(path, { force: true });
  writeFileSync(path, text, { mode: 0o600, flag: 'wx' });
}

async function listen(server: Server, folder: string): Promise<string> {
  const name = `corvane-agents-${randomBytes(8).toString('hex')}`;
  if (process.platform === 'win32') return await listenAt(server, `\\\\.\\pipe\\${name}`);
  const address = join(folder, 'gateway.sock');
  rmSync(address, { force: true });
  // The folder's path can be too long for a socket, or its disk may know none.
  return await listenAt(server, address).catch(() => listenAt(server, `/tmp/${name}.sock`));
}

async function listenAt(server: Server, address: string): Promise<string> {
  await new Promise<void>((resolve, reject) => {
    server.once('error', reject).listen(address, () => {
      server.off('error', reject);
      resolve();
    });
  });
  if (process.platform !== 'win32') chmodSync(address, 0o600);
  return address;
}

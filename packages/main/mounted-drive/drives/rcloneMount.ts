import { type ChildProcess, spawn } from 'node:child_process';
import { setTimeout as delay } from 'node:timers/promises';
import { callRclone, parseRcAddress, type RcloneControl } from '../rclone/remoteControl.ts';
import { withoutTime } from '../rclone/runRclone.ts';

interface MountCall {
  path: string;
  args: readonly string[];
  env: Record<string, string>;
  control: Pick<RcloneControl, 'user' | 'password'>;
}

/** How long each way to end a mount may take, in milliseconds. */
export interface Patience {
  quit: number;
  interrupt: number;
  kill: number;
}

export const usualPatience: Patience = { quit: 10_000, interrupt: 10_000, kill: 5000 };

/**
 * An rclone that serves a folder until it is ended. It goes on when this program is killed: the next start finds and ends it.
 * Killed itself, it would leave a folder that nobody can use.
 */
export class RcloneMount {
  readonly #child: ChildProcess;
  readonly #exited: Promise<void>;
  #hasExited = false;
  /** What it has said last. */
  readonly logs: string[] = [];
  /** Once it has told where it takes orders. */
  control: RcloneControl | undefined;

  constructor({ path, args, env, control }: MountCall) {
    this.#child = spawn(path, args, {
      env: { ...env, RCLONE_RC_USER: control.user, RCLONE_RC_PASS: control.password },
      stdio: ['ignore', 'pipe', 'pipe'],
      windowsHide: true,
      // What ends this program's group, such as a closed terminal, is not to end it.
      detached: process.platform !== 'win32',
    });
    this.#child.unref();
    const { promise, resolve } = Promise.withResolvers<void>();
    this.#exited = promise.then(() => {
      this.#hasExited = true;
    });
    this.#child.once('exit', () => {
      // Its last words come a little later, unless somebody else holds its output open.
      const late = setTimeout(resolve, 500);
      this.#child.once('close', () => {
        clearTimeout(late);
        resolve();
      });
    });
    this.#child.on('error', (error) => {
      this.#log(`Companion process error: ${error.message}`);
      if (!this.#child.pid) resolve();
    });
    for (const stream of [this.#child.stdout!, this.#child.stderr!]) this.#listen(stream, control);
  }

  get pid(): number | undefined {
    return this.#child.pid;
  }

  get hasExited(): boolean {
    return this.#hasExited;
  }

  /** How it has ended, where it has said nothing of that. */
  get ending(): string {
    const { signalCode, exitCode } = this.#child;
    return signalCode ? `rclone exited (${signalCode})` : `rclone exited (code ${exitCode})`;
  }

  onExit(listener: () => void): void {
    void this.#exited.then(listener);
  }

  /** Answers whether it has exited by then. */
  async waitForExit(milliseconds: number): Promise<boolean> {
    if (this.hasExited) return true;
    await Promise.race([this.#exited, delay(milliseconds)]);
    return this.hasExited;
  }

  /** Asks it to unmount and to end, and at last kills it. Answers whether it has ended. */
  async end({ quit, interrupt, kill }: Patience): Promise<boolean> {
    if (this.control && !this.hasExited) {
      const asked = callRclone(this.control, 'core/quit', Math.min(3000, quit)).then(
        () => true,
        () => false,
      );
      // One that is frozen does not hear it: the next ways are left all their time then.
      if (await Promise.race([asked, this.#exited.then(() => true)])) await this.waitForExit(quit);
    }
    if (!this.hasExited) this.#child.kill('SIGINT');
    if (await this.waitForExit(interrupt)) return true;
    this.#child.kill('SIGKILL');
    return await this.waitForExit(kill);
  }

  #listen(stream: NodeJS.ReadableStream, control: MountCall['control']): void {
    let rest = '';
    stream.setEncoding('utf8').on('data', (text: string) => {
      const lines = (rest + text).split(/\r?\n/);
      rest = lines.pop()!;
      for (const line of lines) {
        const address = this.control ? undefined : parseRcAddress(line);
        if (address) this.control = { address, ...control };
        else if (line) this.#log(line);
      }
    });
    stream.on('end', () => {
      if (rest) this.#log(rest);
    });
    (stream as NodeJS.ReadableStream & { unref?(): void }).unref?.();
  }

  #log(line: string): void {
    this.logs.push(line.slice(0, 500));
    if (this.logs.length > 100) this.logs.shift();
  }

  /** Its last words, on one line. */
  lastWords(count: number): string {
    return this.logs.slice(-count).map(withoutTime).join(' · ');
  }
}

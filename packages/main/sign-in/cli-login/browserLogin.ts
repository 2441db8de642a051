import { type RunningProgram, startProgram } from '../../code-runner/index.ts';
import { complaintOf } from './complaint.ts';

const timeLimit = 5 * 60_000;
const outputLimit = 256 * 1024;

/** One run of `aws login`, which waits until the user has signed in in the browser. */
export class BrowserLogin {
  readonly region: string;
  /** Where to sign in, as soon as the AWS CLI says it; none when it needed no browser. Rejects when it failed. */
  readonly address: Promise<string | undefined>;
  state: 'pending' | 'signed-in' | 'given-up' | 'failed' = 'pending';
  /** Why it failed. */
  error = '';
  readonly #running: RunningProgram;

  constructor(program: string, region: string, env: NodeJS.ProcessEnv) {
    this.region = region;
    const { promise, resolve, reject } = Promise.withResolvers<string | undefined>();
    this.address = promise;
    let output = '';
    this.#running = startProgram({
      program,
      args: ['login', '--region', region],
      // The program opens the address itself; two pages to sign in at would confuse.
      env: process.platform === 'win32' ? env : { ...env, BROWSER: 'true' },
      leavesChildren: process.platform === 'win32',
      timeLimit,
      outputLimit,
      // Asked whether this login may take the place of somebody else's, the answer is yes.
      input: 'y\n',
      onOutput(text) {
        output += text;
        const address = addressIn(output);
        if (address) resolve(address);
      },
    });
    void this.#running.finished.then((result) => {
      if (result.outcome === 'succeeded') {
        this.state = 'signed-in';
        return resolve(addressIn(`${output}\n`));
      }
      this.state =
        result.outcome === 'failed' || result.outcome === 'too-much-output' ? 'failed' : 'given-up';
      const said = { ...result, stderr: result.stderr.trim() || result.stdout };
      this.error = complaintOf(said, result.outcome === 'timed-out' ? 'Login process' : 'AWS CLI login');
      reject(new Error(this.error));
    });
  }

  stop(): void {
    this.#running.stop();
  }
}

/** The first address with a query, so that no link to an explanation is taken for the one to sign in at. */
function addressIn(output: string): string | undefined {
  return /https:\/\/[^\s?]+\?\S+(?=\s)/.exec(output)?.[0];
}

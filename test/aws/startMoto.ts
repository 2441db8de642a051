import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { delimiter } from 'node:path';
import { fileURLToPath } from 'node:url';

/** A running moto: the emulator of AWS that holds all data in its memory. */
export interface Moto {
  endpoint: string;
  /** Ends it and waits until it is gone. It also ends by itself when this process dies. */
  stop(): Promise<void>;
}

/** Starts moto on a free loopback port and waits until it answers. */
export async function startMoto(program = process.env.CORVANE_MOTO_SERVER || 'moto_server'): Promise<Moto> {
  const moto = spawn(program, ['-p', '0'], {
    env: {
      ...process.env,
      PYTHONPATH: [fileURLToPath(new URL('moto', import.meta.url)), process.env.PYTHONPATH]
        .filter(Boolean)
        .join(delimiter),
      PYTHONDONTWRITEBYTECODE: '', // without its compiled files every start takes seconds
      MOTO_S3_DEFAULT_KEY_BUFFER_SIZE: String(2 ** 30), // objects up to this size stay in memory
      CORVANE_TEST_NODE: process.execPath, // runs functions
      MOTO_DISABLE_GLOBAL_CORS: 'true', // else it allows every web page everything, whatever a bucket says
    },
    stdio: ['pipe', 'ignore', 'pipe'],
    windowsHide: true,
  });
  const ended = once(moto, 'close');
  const endpoint = await new Promise<string>((resolve, reject) => {
    let said = '';
    const listen = (chunk: string) => {
      said += chunk;
      const address = /Running on (http:\S+)[\s\S]*quit/.exec(said)?.[1];
      if (!address) return;
      // From here on it tells of its own faults only.
      moto.stderr.off('data', listen).pipe(process.stderr, { end: false });
      resolve(address);
    };
    moto.stderr.setEncoding('utf8').on('data', listen);
    ended.then(
      () => reject(new Error(`${program} ended at its start: ${said.trim()}`)),
      (error: NodeJS.ErrnoException) =>
        reject(
          error.code === 'ENOENT'
            ? new Error(`The local AWS needs ${program}: pip install "moto[server]==5.2.*" installs it.`)
            : error,
        ),
    );
  });
  return {
    endpoint,
    async stop() {
      moto.stdin.end();
      await ended;
    },
  };
}

import { writeSync } from 'node:fs';
import { Writable } from 'node:stream';
import { bare } from './bare.ts';

const OUTPUT = 1;
const ERRORS = 2;

/** The console of a script. It writes at once, so that nothing is lost when the script is ended. */
export function createConsole() {
  const line =
    (stream: number, prefix = '') =>
    (...values: unknown[]) =>
      write(stream, `${prefix}${values.map(format).join(' ')}\n`);
  return bare({
    log: line(OUTPUT),
    error: line(ERRORS),
    warn: line(OUTPUT, '[WARN] '),
    info: line(OUTPUT, '[INFO] '),
  });
}

/** Lets what prints by other ways, such as the runtime's own console, end up in the same outputs. */
export function captureStreams({ warn }: Pick<Console, 'warn'>): void {
  // The AWS SDK warns of what is no error.
  console.warn = warn;
  for (const [name, stream] of [
    ['stdout', OUTPUT],
    ['stderr', ERRORS],
  ] as const) {
    const value = new Writable({
      decodeStrings: false,
      write(chunk: string | Buffer, _encoding, done) {
        write(stream, chunk);
        done();
      },
    });
    Reflect.defineProperty(process, name, { value, configurable: true });
  }
}

function write(stream: number, content: string | Buffer): void {
  const bytes = Buffer.from(content as string);
  for (let at = 0; at < bytes.length; ) at += writeSync(stream, bytes, at);
}

function format(value: unknown): string {
  if (typeof value !== 'object' || value === null) return String(value);
  // As JSON an error would be empty.
  if (value instanceof Error) return String(value);
  try {
    return String(JSON.stringify(value, null, 2));
  } catch {
    return '[Unserializable object]';
  }
}

import { openSync, writeSync } from 'node:fs';
import { inspect } from 'node:util';
import type { SimulatedWrite } from '@corvane/bridge/lambda/simulation.ts';
import type { JournalRecord } from '../journalRecord.ts';

export interface Command {
  input: Record<string, unknown>;
}

/** What a command is to do, such as "GetObject". */
export const operationOf = (commandName: string) => commandName.replace(/Command$/, '');

/** In characters. What comes after that many is left out, but for the end. */
const longest = 2_000_000;
/** As much as Lambda takes, in bytes. */
const longestResult = 6_291_556;

/** Writes down at once what a handler does, so that nothing is lost when it is ended. */
export class Journal {
  readonly #file: number;
  #length = 0;

  constructor(path: string) {
    this.#file = openSync(path, 'a');
  }

  log(line: string): void {
    this.#add({ log: line });
  }

  /** Takes note of a command to an AWS service, and answers whether it would have changed something. */
  command(service: string, { constructor: { name }, input }: Command): boolean {
    const operation = operationOf(name);
    const params = summarize(input);
    this.log(`[mock:${service}] ${name} ${toText(params)}`);
    const wouldChange = !/^(Get|Head|List|Describe|Query|Scan|Select|BatchGet)/.test(operation);
    if (wouldChange) this.write({ service, operation, params });
    return wouldChange;
  }

  write(write: SimulatedWrite): void {
    this.#add({ write });
  }

  /** Fails for a result that has no JSON form, or is too long for Lambda. */
  end(end: Extract<JournalRecord, { end: unknown }>['end']): void {
    if (Buffer.byteLength(JSON.stringify(end.result) ?? '') > longestResult)
      throw new Error(`The result is longer than the ${longestResult} bytes that Lambda takes.`);
    this.#append({ end });
  }

  #add(record: JournalRecord): void {
    if (this.#length > longest) return;
    this.#length += this.#append(record);
    if (this.#length > longest) this.#append({ log: 'What else was logged or written is left out.' });
  }

  #append(record: JournalRecord): number {
    const line = JSON.stringify(record);
    writeSync(this.#file, `${line}\n`);
    return line.length;
  }
}

/** A value as it stands in the log: a text as it is, and others as JSON. */
export function toText(value: unknown): string {
  if (typeof value === 'string') return value;
  try {
    // As JSON, an error would be empty.
    return (value instanceof Error ? undefined : JSON.stringify(value)) ?? inspect(value);
  } catch {
    return inspect(value);
  }
}

/** The input of a call, without long contents. */
export function summarize(input: object): Record<string, unknown> {
  return Object.fromEntries(Object.entries(input).map(([name, value]) => [name, inShort(name, value)]));
}

function inShort(name: string, value: unknown): unknown {
  if (value instanceof Uint8Array) return `<${value.length} bytes>`;
  if (typeof value === 'string')
    return name === 'Body' && value.length > 200 ? `<${Buffer.byteLength(value)} bytes>` : value;
  return typeof (value as { pipe?: unknown } | null)?.pipe === 'function' ? '<stream>' : value;
}

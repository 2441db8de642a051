import {
  closeSync,
  constants,
  existsSync,
  fdatasyncSync,
  mkdirSync,
  openSync,
  readFileSync,
  rmSync,
  writeFileSync,
} from 'node:fs';
import { dirname } from 'node:path';
import { replaceFile } from '@corvane/shell/storage/replaceFile.ts';

/**
 * How far a long job has come, for whatever ends its run: a file with the last checkpoint and the steps since. Each checkpoint
 * takes its place as a whole, so nothing counts twice.
 */
export class StepJournal<Checkpoint extends object, Step extends object> {
  readonly #path: string;
  readonly #nothingDone: Checkpoint;
  checkpoint: Checkpoint;

  constructor(path: string, nothingDone: Checkpoint) {
    this.#path = path;
    this.#nothingDone = nothingDone;
    this.checkpoint = nothingDone;
  }

  /** Makes the file of a new job. */
  create(): void {
    mkdirSync(dirname(this.#path), { recursive: true });
    this.replace(this.checkpoint);
  }

  /** Reads the checkpoint, and answers the steps since. */
  read(): Step[] {
    if (!existsSync(this.#path)) this.create();
    const [first = '', ...lines] = readFileSync(this.#path, 'utf8').split('\n');
    this.checkpoint = parse<Checkpoint>(first) ?? this.#nothingDone;
    return lines.flatMap((line) => parse<Step>(line) ?? []);
  }

  /** Writes a step down, at once. One that `mustLast` survives a power cut, too. */
  note(step: Step, mustLast: boolean): void {
    const file = openSync(this.#path, constants.O_WRONLY | constants.O_APPEND);
    try {
      // The line break comes first: behind a line that was cut short, the next one is whole.
      writeFileSync(file, `\n${JSON.stringify(step)}`);
      if (mustLast) fdatasyncSync(file);
    } finally {
      closeSync(file);
    }
  }

  /** Puts a new checkpoint in the place of the last one and of all steps. */
  replace(checkpoint: Checkpoint): void {
    replaceFile(this.#path, JSON.stringify(checkpoint));
    this.checkpoint = checkpoint;
  }

  remove(): void {
    rmSync(this.#path, { force: true });
  }
}

/** Nothing for a line that was cut short or damaged: what it told is found out anew. */
function parse<Line>(line: string): Line | undefined {
  try {
    return JSON.parse(line);
  } catch {
    return undefined;
  }
}

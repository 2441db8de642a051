import type { OutputRedaction, RedactedStream } from './outputRedaction.ts';
import type { OutputStream, ProgramOutput } from './programs/programOutput.ts';

/** In characters, of both streams together. */
const MAX_OUTPUT_SIZE = 5_242_880;
const truncation = '\n[OUTPUT TRUNCATED - exceeded maximum output size]\n';

/** The output of a run that succeeded and printed nothing. */
export const NO_OUTPUT = 'Code executed successfully (no output)';

/** Collects what a run prints, without its keys. Beyond the limit a notice takes the place of all that still comes. */
export class RunOutput {
  readonly #texts: ProgramOutput = { stdout: '', stderr: '' };
  readonly #redacted: Record<OutputStream, RedactedStream>;
  readonly #noticeStream: OutputStream | undefined;
  #isFull = false;

  /** The notice stands where the first text was left out, unless it belongs to a certain stream. */
  constructor(redaction: OutputRedaction, noticeStream?: OutputStream) {
    this.#redacted = { stdout: redaction.openStream(), stderr: redaction.openStream() };
    this.#noticeStream = noticeStream;
  }

  readonly add = (text: string, stream: OutputStream): void => {
    if (!this.#isFull) this.#keep(this.#redacted[stream].add(text), stream);
  };

  /** All that was printed, once nothing more comes. */
  end(): ProgramOutput {
    for (const stream of ['stdout', 'stderr'] as const) this.#keep(this.#redacted[stream].end(), stream);
    return this.#texts;
  }

  #keep(text: string, stream: OutputStream): void {
    if (this.#isFull || !text) return;
    this.#isFull = this.#texts.stdout.length + this.#texts.stderr.length >= MAX_OUTPUT_SIZE;
    if (this.#isFull) this.#texts[this.#noticeStream ?? stream] += truncation;
    else this.#texts[stream] += text;
  }
}

/** The output as the user reads it, with the errors and the list of files behind it. */
export function joinOutput({ stdout, stderr }: ProgramOutput, listing: string | undefined): string {
  return stdout + (stderr && `\n[ERRORS]\n${stderr}`) + (listing ? `\n${listing}` : '');
}

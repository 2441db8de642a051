import { everyForm, exactForms, type KeyForm, type RunKeys, type WrittenKey } from './keyForms.ts';

/** Of a key that breaks off, fewer characters than that tell nothing. */
const SHORTEST_BEGINNING = 8;

/** Hides the keys of one run in all that it prints, but leaves presigned links whole. */
export class OutputRedaction {
  readonly #forms: KeyForm[];
  readonly #written: WrittenKey[];
  readonly #pattern: RegExp;
  readonly #longest: number;

  /** Looks for each key in any case, in Base64 and by its end, too, unless only for `exact` ones. */
  constructor(keys: RunKeys, { exact = false } = {}) {
    const { forms, written } = exact ? exactForms(keys) : everyForm(keys);
    this.#forms = forms;
    this.#written = written;
    this.#pattern = new RegExp(forms.map(({ pattern }) => `(${pattern})`).join('|'), 'g');
    this.#longest = Math.max(1, ...forms.map(({ length }) => length));
  }

  /**
   * For a whole text, such as a message; what comes in pieces goes through a stream of its own. What is logged goes
   * through `redactDiagnostics` afterwards, as a presigned link opens its object to whoever reads the log.
   */
  sanitizeOutput(text: string): string {
    return this.#redact(text, text.length).redacted;
  }

  /** For one output of a program, whose pieces may cut a key in two. Limits come after it: they would cut keys. */
  openStream(): RedactedStream {
    let held = '';
    return {
      add: (piece) => {
        const text = held + piece;
        // A key that begins before this place has ended: none goes over a line break.
        const decided = Math.max(text.lastIndexOf('\n') + 1, text.length - this.#longest + 1);
        const { redacted, rest } = this.#redact(text, decided);
        held = rest;
        return redacted;
      },
      end: () => {
        const last = this.#hideBeginning(this.sanitizeOutput(held));
        held = '';
        return last;
      },
    };
  }

  /** Redacts the keys that begin before a place, and the text up to there. */
  #redact(text: string, end: number): { redacted: string; rest: string } {
    let redacted = '';
    let at = 0;
    for (const match of text.matchAll(this.#pattern)) {
      if (match.index >= end) break;
      const form = this.#forms[match.findIndex((group, index) => index > 0 && group !== undefined) - 1];
      redacted += text.slice(at, match.index) + (form?.marker ?? match[0]);
      at = match.index + match[0].length;
    }
    const restStart = Math.max(at, end);
    return { redacted: redacted + text.slice(at, restStart), rest: text.slice(restStart) };
  }

  /** A program that was stopped may have written only the first half of a key. */
  #hideBeginning(text: string): string {
    for (const { text: key, marker } of this.#written) {
      for (let length = key.length - 1; length >= SHORTEST_BEGINNING; length--) {
        if (text.endsWith(key.slice(0, length))) return text.slice(0, -length) + marker;
      }
    }
    return text;
  }
}

/** Answers the pieces of an output without keys. Whole lines come at once, the rest of one once it is clear. */
export interface RedactedStream {
  add(piece: string): string;
  /** What is left when nothing more comes. */
  end(): string;
}

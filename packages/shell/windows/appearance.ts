import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { replaceFile } from '../storage/replaceFile.ts';

export type Scheme = 'light' | 'dark';

/** The colours of the program's windows: those that the user chose in the main one, kept for the next start. */
export class Appearance {
  readonly #path: string;
  #scheme: Scheme | undefined;

  constructor(folder: string) {
    this.#path = join(folder, 'color-scheme');
    this.#scheme = readScheme(this.#path);
  }

  /** As CSS calls it: `light`, `dark`, or `light dark` while only the system has a say. */
  get colorScheme(): string {
    return this.#scheme ?? 'light dark';
  }

  /** Takes over how a window's page shows itself. */
  take(scheme: Scheme): void {
    if (scheme === this.#scheme || !isScheme(scheme)) return;
    this.#scheme = scheme;
    try {
      replaceFile(this.#path, scheme);
    } catch (error) {
      console.warn(`${this.#path} could not be written:`, error);
    }
  }
}

function readScheme(path: string): Scheme | undefined {
  try {
    const scheme = readFileSync(path, 'utf8');
    return isScheme(scheme) ? scheme : undefined;
  } catch {
    return undefined;
  }
}

function isScheme(text: string): text is Scheme {
  return text === 'light' || text === 'dark';
}

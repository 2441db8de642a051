import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { isAppearance, type Appearance as Told } from '@corvane/bridge/app/appearance.ts';
import { replaceFile } from '../storage/replaceFile.ts';

/** How the program's windows are drawn: like the main one, also before that has loaded. */
export class Appearance {
  readonly #path: string;
  #theme: string;
  #colorScheme: string;

  /** The user's choice is kept in that folder for the next start. */
  constructor(folder: string) {
    this.#path = join(folder, 'theme');
    this.#theme = readTheme(this.#path);
    this.#colorScheme = this.#theme === 'system' ? 'light dark' : this.#theme;
  }

  /** As CSS calls it: `light`, `dark`, or `light dark` where the system decides. */
  get colorScheme(): string {
    return this.#colorScheme;
  }

  /** Takes what the main window tells of itself. */
  take(told: Told): void {
    if (!isAppearance(told)) throw new Error('This tells of no appearance.');
    this.#colorScheme = told.scheme;
    if (told.theme === this.#theme) return;
    this.#theme = told.theme;
    replaceFile(this.#path, told.theme);
  }
}

function readTheme(path: string): string {
  try {
    const theme = readFileSync(path, 'utf8');
    if (isAppearance({ theme, scheme: 'light' })) return theme;
  } catch {
    // Nothing was chosen yet.
  }
  // What the main window takes then.
  return 'light';
}

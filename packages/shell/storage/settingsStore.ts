import { mkdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { replaceFile } from './replaceFile.ts';

/** Named values in one JSON file. Everything is written at once, and what is handed out is a copy. */
export interface SettingsStore<Values extends object> {
  readonly path: string;
  get<Key extends keyof Values>(key: Key): Values[Key] | undefined;
  has(key: keyof Values): boolean;
  all(): Partial<Values>;
  set<Key extends keyof Values>(key: Key, value: Values[Key]): void;
  /** Sets several values in one write; the others stay. */
  set(values: Partial<Values>): void;
  delete(key: keyof Values): void;
  /** Back to the defaults. */
  clear(): void;
}

/** A store whose file holds no settings. The message does not quote the content, which may be private. */
export class DamagedStoreError extends Error {
  readonly path: string;

  constructor(path: string) {
    super(`The settings file ${path} is damaged.`);
    this.path = path;
  }
}

/**
 * Opens the store `<folder>/<name>.json`. A file that is damaged or cannot be read is an error, and stays.
 * Defaults stand in for missing values and are written when there is no file yet.
 */
export function openSettingsStore<Values extends object>(
  folder: string,
  name: string,
  { defaults = {} }: { defaults?: Partial<Values> } = {},
): SettingsStore<Values> {
  if (!/^\w[\w.-]*$/.test(name)) throw new Error(`"${name}" cannot name a settings store.`);
  const path = join(folder, `${name}.json`);
  const stored = read(path);
  let values: Partial<Values> = { ...structuredClone(defaults), ...(stored as Partial<Values>) };

  const write = (next: Partial<Values>) => {
    const text = JSON.stringify(next, null, 2);
    mkdirSync(folder, { recursive: true, mode: 0o700 });
    replaceFile(path, text);
    values = JSON.parse(text);
  };
  if (!stored && Object.keys(defaults).length > 0) write(values);

  return {
    path,
    get: (key) => (Object.hasOwn(values, key) ? structuredClone(values[key]) : undefined),
    has: (key) => Object.hasOwn(values, key),
    all: () => structuredClone(values),
    set: (keyOrValues: keyof Values | Partial<Values>, value?: unknown) =>
      write({ ...values, ...(typeof keyOrValues === 'object' ? keyOrValues : { [keyOrValues]: value }) }),
    delete(key) {
      const { [key]: _, ...rest } = values;
      write(rest as Partial<Values>);
    },
    clear: () => write(defaults),
  };
}

function read(path: string): Record<string, unknown> | undefined {
  let text: string;
  try {
    text = readFileSync(path, 'utf8');
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === 'ENOENT') return undefined;
    throw new Error(`The settings file ${path} cannot be read.`, { cause: error });
  }
  try {
    const values = JSON.parse(text);
    if (typeof values === 'object' && values !== null && !Array.isArray(values)) return values;
  } catch {
    // Reported below.
  }
  throw new DamagedStoreError(path);
}

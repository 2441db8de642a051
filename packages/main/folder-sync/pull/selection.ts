import type { PullOutcome } from '@corvane/bridge/folder-sync/runs.ts';
import { eachAround } from '../../disk/findAround.ts';

const severities: Record<PullOutcome, number> = {
  succeeded: 0,
  'permanent-failure': 1,
  'transient-failure': 2,
};

/** The paths of a profile that a pull is asked for, each with all that lies in it; or all of them. */
export class Selection {
  /** What was asked for, with the path that it means; nothing where it means none. */
  readonly #asked: ReadonlyMap<string, string | undefined> | undefined;
  readonly #worst = new Map<string, PullOutcome>();
  /** How the paths were spelled: objects may have another Unicode form than files. */
  readonly #spellings = new Map<string, Set<string>>();

  /** No paths, or an empty list, mean all. */
  constructor(paths: readonly string[] | undefined) {
    const asked = new Map<string, string | undefined>();
    for (const text of paths ?? []) {
      const spelling = meantBy(text);
      const path = spelling?.normalize();
      asked.set(text, path);
      if (spelling === undefined || path === undefined) continue;
      this.#worst.set(path, 'succeeded');
      const spellings = this.#spellings.get(path) ?? new Set([path]);
      this.#spellings.set(path, spellings.add(spelling));
    }
    this.#asked = paths && asked;
  }

  get isWhole(): boolean {
    return !this.#asked?.size;
  }

  /** The paths that lie in no other one. */
  get outermost(): string[] {
    return [...this.#worst.keys()].filter((path) => this.#around(path).length === 1);
  }

  /** In which forms the names of a selected path's objects may be written. */
  spellingsOf(path: string): Iterable<string> {
    return this.#spellings.get(path) ?? [path];
  }

  has(relPath: string): boolean {
    return this.isWhole || this.#around(relPath).length > 0;
  }

  /** Notes what has become of a path. Of all in a path that was asked for, the worst counts. */
  note(relPath: string, outcome: PullOutcome): void {
    for (const path of this.#around(relPath))
      if (severities[outcome] > severities[this.#worst.get(path)!]) this.#worst.set(path, outcome);
  }

  /** What has become of each path, as it was asked for; nothing when none was. */
  get outcomes(): Record<string, PullOutcome> | undefined {
    if (!this.#asked) return undefined;
    const entries = [...this.#asked].map(([asked, path]) => [
      asked,
      path === undefined ? 'permanent-failure' : this.#worst.get(path)!,
    ]);
    return Object.fromEntries(entries);
  }

  /** The selected paths that are this one, or folders that it lies in. */
  #around(relPath: string): string[] {
    return [...eachAround(this.#worst, relPath)];
  }
}

/** The path that somebody has typed; nothing when it is empty or leads elsewhere. */
function meantBy(text: string): string | undefined {
  const path = text.replaceAll('\\', '/').replace(/^\/+|\/+$/g, '');
  return path === '' || path.split('/').includes('..') ? undefined : path;
}

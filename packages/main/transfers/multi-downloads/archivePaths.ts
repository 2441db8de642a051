import { createHash } from 'node:crypto';
import { existsSync } from 'node:fs';
import { join } from 'node:path';
import type { DownloadEntry } from '@corvane/bridge/transfers/multiDownload.ts';
import { longestName, nameLength, nameProblem } from '@corvane/shell/dialogs/names.ts';
import { inPortions } from '../../async/inPortions.ts';
import { PARTIAL_SUFFIX } from '../downloads/partialPaths.ts';
import { shortenName } from '../downloads/shortenName.ts';

/** The folder of a job inside the folder that it fills. */
export const workFolderName = '.mirelo-download';

/**
 * Gives each object a path of its own below the folder or in the archive, close to its key. Every file can be written
 * or unpacked there: none has the name of another one or of a folder. Keys that can stay as they are share their text.
 */
export async function setOutputPaths(
  entries: readonly DownloadEntry[],
  platform: NodeJS.Platform = process.platform,
): Promise<void> {
  const names = new TakenNames(platform);
  await inPortions(entries, (entry) => {
    entry.archivePath = safePath(entry.key, platform);
    names.addFoldersOf(entry.archivePath);
  });
  await inPortions(entries, (entry) => {
    entry.archivePath = names.take(entry.archivePath);
  });
}

/** Gives entries other paths when the job's folder is on a drive that has Windows' rules under Linux, such as a USB stick. */
export async function fitOutputPaths(entries: readonly DownloadEntry[], folder: string): Promise<void> {
  const ignoresCase = existsSync(join(folder, workFolderName.toUpperCase()));
  if (process.platform === 'linux' && ignoresCase) await setOutputPaths(entries, 'win32');
}

/** What has a name already, as far as the platform's file systems tell names apart. */
class TakenNames {
  readonly #platform: NodeJS.Platform;
  readonly #taken = new Set<string>();
  /** Where to go on counting for a name that was taken. */
  readonly #next = new Map<string, number>();

  constructor(platform: NodeJS.Platform) {
    this.#platform = platform;
  }

  addFoldersOf(path: string): void {
    for (let end = path.lastIndexOf('/'); end > 0; end = path.lastIndexOf('/', end - 1)) {
      const folder = this.#fold(path.slice(0, end));
      // Then the folders above this one are there, too.
      if (this.#taken.has(folder)) return;
      this.#taken.add(folder);
    }
  }

  /** Answers the path, or one with a number when it is taken. */
  take(path: string): string {
    const folded = this.#fold(path);
    if (!this.#taken.has(folded)) {
      this.#taken.add(folded);
      return path;
    }
    const start = path.lastIndexOf('/') + 1;
    const [stem, extension] = splitName(path.slice(start));
    for (let number = this.#next.get(folded) ?? 2; ; number++) {
      const name = joinName(stem, ` (${number})${extension}`, this.#platform);
      const numbered = path.slice(0, start) + name;
      const foldedNumbered = this.#fold(numbered);
      if (this.#taken.has(foldedNumbered)) continue;
      this.#taken.add(foldedNumbered);
      this.#next.set(folded, number + 1);
      return numbered;
    }
  }

  #fold(path: string): string {
    if (this.#platform !== 'win32' && this.#platform !== 'darwin') return path;
    // Some letters have two small forms, such as the Greek sigma.
    const folded = path.toLowerCase().toUpperCase();
    return this.#platform === 'darwin' ? folded.normalize('NFC') : folded;
  }
}

/** Most keys need no second look. The last two are names of Corvane's own, and what would be a drive on Windows. */
// biome-ignore lint/suspicious/noControlCharactersInRegex: these are what is looked for.
const unsafe = /[\\\u0000-\u001f]|^\/|\/\/|\/$|(?:^|\/)\.\.?(?:\/|$)|\.mirelo-|^[a-z]:/i;
const unsafeOnWindows =
  /[<>:"|?*]|[. ](?:\/|$)|(?:^|\/)(?:con|prn|aux|nul|conin\$|conout\$|com.|lpt.)\s*(?:[./]|$)/i;

function safePath(key: string, platform: NodeJS.Platform): string {
  const isSafe = key !== '' && !unsafe.test(key) && !(platform === 'win32' && unsafeOnWindows.test(key));
  // No name in a short key can be too long: a UTF-16 unit takes up to 3 bytes.
  if (isSafe && key.length <= longestName / 3) return key;
  const names = key.split(/[\\/]/).filter((name) => name !== '' && name !== '.');
  const path = names.map((name) => safeName(name, platform)).join('/') || 'object';
  const isReserved = path.split('/', 1)[0]!.toLowerCase() === workFolderName;
  const safe = (isReserved ? `_${path}` : path).replace(/^([a-z]):/i, '$1_');
  return safe === key ? key : safe;
}

function safeName(given: string, platform: NodeJS.Platform): string {
  if (given === '..') return '_';
  // biome-ignore lint/suspicious/noControlCharactersInRegex: these are what is replaced.
  let name = given.replace(/[\u0000-\u001f]/g, '_');
  if (platform === 'win32') {
    name = name.replace(/[<>:"|?*]/g, '_').replace(/[. ]+$/, (end) => '_'.repeat(end.length));
  }
  // Another object's unfinished file can have this name.
  if (name.toLowerCase().endsWith(PARTIAL_SUFFIX)) name += '_';
  if (nameLength(name, platform) > longestName) {
    const mark = createHash('sha256').update(given).digest('hex').slice(0, 12);
    const [stem, extension] = splitName(name);
    name = joinName(stem, `-${mark}${extension}`, platform);
  }
  // What Windows keeps for itself.
  return nameProblem(name, platform) ? `_${name}` : name;
}

/** Into what can be shortened and numbered, and the extension, by which a file is opened. */
function splitName(name: string): [stem: string, extension: string] {
  const dot = name.lastIndexOf('.');
  const end = dot > 0 && name.length - dot <= 20 ? dot : name.length;
  return [name.slice(0, end), name.slice(end)];
}

function joinName(stem: string, end: string, platform: NodeJS.Platform): string {
  const name = stem + end;
  return nameLength(name, platform) <= longestName ? name : shortenName(stem, end, platform);
}

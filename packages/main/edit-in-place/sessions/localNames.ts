import { existsSync } from 'node:fs';
import { join } from 'node:path';

const longestName = 180;
const longestExtension = 20;
/** Windows has devices of these names in every folder. */
const devices = /^(con|prn|aux|nul|com[1-9]|lpt[1-9])$/i;

/** A name without its extension, and the extension with its dot. A dot at the beginning is part of the name. */
export function splitName(name: string): [stem: string, extension: string] {
  const dot = name.lastIndexOf('.');
  return dot > 0 ? [name.slice(0, dot), name.slice(dot)] : [name, ''];
}

/** What the local copy of an object is called: its own name, as far as every system takes that. */
export function sanitizeEditFileName(key: string): string {
  const last = key.split('/').findLast(Boolean) ?? '';
  const plain = last
    // biome-ignore lint/suspicious/noControlCharactersInRegex: these are what no file name may hold.
    .replace(/[<>:"/\\|?*\u0000-\u001f\u007f]/g, '_')
    .replace(/[. ]+$/, '')
    .trim();
  const [stem, extension] = splitName(plain || 'object');
  const name = devices.test(stem) ? `_${stem}` : stem;
  if (name.length + extension.length <= longestName) return name + extension;
  const kept = extension.length <= longestExtension ? extension : '';
  return (name + extension).slice(0, longestName - kept.length) + kept;
}

/** The path of a new file with this name in the folder, or with a number behind it where that is taken. */
export function collisionSafePath(folder: string, fileName: string): string {
  const [stem, extension] = splitName(fileName);
  for (let number = 0; ; number++) {
    const path = join(folder, number ? `${stem} (${number})${extension}` : fileName);
    if (!existsSync(path)) return path;
  }
}

/** The key under which an edited file is saved beside its object. */
export function copyKeyFor(key: string, time: Date): string {
  const folder = key.slice(0, key.lastIndexOf('/') + 1);
  const [stem, extension] = splitName(key.slice(folder.length));
  const stamp = time.toISOString().replace(/[-:]|\.\d+/g, '');
  return `${folder}${stem} (edited ${stamp})${extension}`;
}

import { nameProblem } from '@corvane/shell/dialogs/names.ts';

/** In bytes. The partial file's name is longer, and has to be possible too. */
const longestName = 240;

/** The name under which an object is offered to be saved: the end of its key, as far as the system allows it. */
export function proposedFileName(key: string, platform = process.platform): string {
  const last = key.split('/').findLast((segment) => segment !== '') ?? '';
  // biome-ignore lint/suspicious/noControlCharactersInRegex: these are what is replaced.
  const forbidden = platform === 'win32' ? /[<>:"/\\|?*\u0000-\u001f]/g : /\0/g;
  let name = last.replace(forbidden, '_');
  if (platform === 'win32') name = name.replace(/[. ]+$/, '');
  name = shorten(name);
  if (!nameProblem(name, platform)) return name;
  // What Windows keeps for itself, "." and "..".
  return name ? `_${name}` : 'download';
}

/** Keeps the extension, by which the file is opened. */
function shorten(name: string): string {
  const extension = /\.[^.]{1,20}$/.exec(name)?.[0] ?? '';
  const stem = [...name.slice(0, name.length - extension.length)];
  while (Buffer.byteLength(stem.join('') + extension) > longestName) stem.pop();
  return stem.join('') + extension;
}

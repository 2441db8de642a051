import { nameProblem } from '@corvane/shell/dialogs/names.ts';
import { shortenName } from './shortenName.ts';

/** The name under which an object is offered to be saved: the end of its key, as far as the system allows it. */
export function proposedFileName(key: string, platform = process.platform): string {
  const last = key.split('/').findLast((segment) => segment !== '') ?? '';
  // biome-ignore lint/suspicious/noControlCharactersInRegex: these are what is replaced.
  const forbidden = platform === 'win32' ? /[<>:"/\\|?*\u0000-\u001f]/g : /\0/g;
  const allowEnd = (name: string) => (platform === 'win32' ? name.replace(/[. ]+$/, '') : name);
  const name = allowEnd(shorten(allowEnd(last.replace(forbidden, '_')), platform));
  if (!nameProblem(name, platform)) return name;
  // What Windows keeps for itself, "." and "..".
  return name ? `_${name}` : 'download';
}

/** Keeps the extension, by which the file is opened. */
function shorten(name: string, platform: NodeJS.Platform): string {
  const extension = /\.[^.]{1,20}$/.exec(name)?.[0] ?? '';
  return shortenName(name.slice(0, name.length - extension.length), extension, platform);
}

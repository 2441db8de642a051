import { nameProblem } from '@corvane/shell/dialogs/names.ts';
import { shortenName } from './shortenName.ts';

/**
 * The name under which an object is offered to be saved: the end of its key, as far as the system allows it. That of a past
 * version has the end of its id in it, so that it does not take the place of another one.
 */
export function proposedFileName(key: string, versionId?: string, platform = process.platform): string {
  const last = key.split('/').findLast((segment) => segment !== '') ?? 'download';
  // biome-ignore lint/suspicious/noControlCharactersInRegex: these are what is replaced.
  const forbidden = platform === 'win32' ? /[<>:"/\\|?*\u0000-\u001f]/g : /\0/g;
  const allowEnd = (name: string) => (platform === 'win32' ? name.replace(/[. ]+$/, '') : name);
  const mark = versionId ? `_v${versionId.slice(-8).replace(/[^\w.-]/g, '_')}` : '';
  const name = allowEnd(shorten(allowEnd(last.replace(forbidden, '_')), mark, platform));
  if (!nameProblem(name, platform)) return name;
  // What Windows keeps for itself, "." and "..".
  return name ? `_${name}` : 'download';
}

/** Puts the mark before the extension, by which the file is opened, and keeps both. */
function shorten(name: string, mark: string, platform: NodeJS.Platform): string {
  const extension = /\.[^.]{1,20}$/.exec(name)?.[0] ?? '';
  return shortenName(name.slice(0, name.length - extension.length), mark + extension, platform);
}

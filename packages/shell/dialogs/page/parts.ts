import type { Found } from '../messages.ts';

/** The folders that lead to a folder, or to one in it, from the root or drive on. */
export function partsOf(folder: string, ...inner: string[]): Required<Found>[] {
  const [root = ''] = /^(\/|[a-z]:\\|\\\\[^\\]+\\[^\\]+\\?)/i.exec(folder) ?? [];
  const separator = root === '/' ? '/' : '\\';
  const parts = [{ folder: root, name: root }];
  let path = root;
  for (const name of [...folder.slice(root.length).split(separator).filter(Boolean), ...inner]) {
    path += (path.endsWith(separator) ? '' : separator) + name;
    parts.push({ folder: path, name });
  }
  return parts;
}

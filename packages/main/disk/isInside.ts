import { sep } from 'node:path';

/** Whether a path lies below a folder. */
export function isInside(folder: string, path: string, separator: string = sep): boolean {
  return path !== folder && path.startsWith(folder.endsWith(separator) ? folder : folder + separator);
}

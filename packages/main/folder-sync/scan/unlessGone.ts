import { lstatSync, realpathSync, statSync } from 'node:fs';
import { hasCode } from '../../errors/awsErrors.ts';

export const statusOf = unlessGone((path) => statSync(path));
/** The status of a link itself, and not of its target. */
export const unlinkedStatusOf = unlessGone((path) => lstatSync(path, { throwIfNoEntry: false }));
export const realPathOf = unlessGone((path) => realpathSync.native(path));

/** Answers nothing for what has vanished, or is a link that leads nowhere. */
export function unlessGone<Result>(read: (path: string) => Result): (path: string) => Result | undefined {
  return (path) => {
    try {
      return read(path);
    } catch (error) {
      if (hasCode(error, 'ENOENT', 'ENOTDIR', 'ELOOP')) return undefined;
      throw error;
    }
  };
}

import { rmSync } from 'node:fs';
import { answerQuestions } from '../../threads/answerQuestions.ts';
import {
  directorySize,
  dropRcloneCache,
  pendingCount,
  scanRcloneFolder,
  scanVirtualDriveCache,
  setUnsentAside,
} from './scanCache.ts';

/** What can be asked about caches, each by its folder. */
export const cacheAnswers = {
  scan: scanVirtualDriveCache,
  countUnsentBy: (folder: string) => pendingCount(scanRcloneFolder(folder)),
  setUnsentAside,
  measure: directorySize,
  /** Answers how many files stay, because they are nowhere else. */
  clean(folder: string): number {
    setUnsentAside(folder);
    dropRcloneCache(folder);
    const count = pendingCount(scanVirtualDriveCache(folder));
    if (count === 0) rmSync(folder, { recursive: true, force: true });
    return count;
  },
  remove: (folder: string) => rmSync(folder, { recursive: true, force: true }),
};

answerQuestions(cacheAnswers);

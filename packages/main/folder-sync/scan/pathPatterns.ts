import type { FolderSyncProfile } from '@corvane/bridge/folder-sync/profile.ts';
import { isOwnFile, SYNC_ROOT_MARKER } from '../../disk/ownFiles.ts';
import { minimatch, type PathTest } from './minimatch.ts';

/** What no profile syncs: what systems, editors and browsers leave in folders. */
const DEFAULT_EXCLUDES = [
  SYNC_ROOT_MARKER,
  '.git/**',
  '.DS_Store',
  'Thumbs.db',
  'desktop.ini',
  'node_modules/**',
  '~$*',
  '.~lock.*#',
  '*.swp',
  '*.swo',
  '*.swn',
  '.#*',
  '*~',
  '*.crdownload',
  '*.part',
  '*.partial',
  '*.tmp',
  '*.temp',
];

/** Which paths of a folder are synced: those that are included and not excluded. They are composed (NFC), with slashes. */
export class PathPatterns {
  readonly #excludes: PathTest[];
  readonly #includes: PathTest[];

  constructor({
    excludePatterns,
    includePatterns = [],
  }: Pick<FolderSyncProfile, 'excludePatterns' | 'includePatterns'>) {
    this.#excludes = [...DEFAULT_EXCLUDES, ...excludePatterns].map(minimatch);
    this.#includes = includePatterns.map(minimatch);
  }

  /** Whether a path is synced, that of an empty folder with a slash at its end. */
  isSynced(path: string): boolean {
    if (!path.endsWith('/')) return this.matchesInclude(path) && !this.matchesExclude(path);
    return !this.matchesExclude(path.slice(0, -1)) && !this.matchesExclude(`${path}__folder__`);
  }

  /** An excluded folder is excluded with all that is in it. */
  matchesExclude(path: string): boolean {
    return isOwnFile(path) || matchesAny(path, this.#excludes);
  }

  /** For files only. */
  matchesInclude(path: string): boolean {
    return !this.#includes.length || matchesAny(path, this.#includes);
  }
}

function matchesAny(path: string, tests: readonly PathTest[]): boolean {
  const name = path.slice(path.lastIndexOf('/') + 1);
  return tests.some((matches) => matches(path, name));
}

import { isDeepStrictEqual } from 'node:util';
import type { PullProblems as ToldProblems } from '@corvane/bridge/folder-sync/events.ts';
import { visibleName } from '@corvane/bridge/visibleText.ts';
import { hasCode } from '../../errors/awsErrors.ts';
import { isDiskFull } from '../../errors/diskErrors.ts';
import { messageOf } from '../../errors/messageOf.ts';
import { inThousands } from '../../text/inThousands.ts';
import { adviseOn } from '../run/runSummary.ts';
import type { SyncEvents } from '../syncEvents.ts';
import { pullStopped } from './emptyPull.ts';
import type { PullTally } from './pullTally.ts';

/** How many files with the same problem are named. */
const mostNamed = 3;

interface Known {
  /** Why the last pull did not look at all. */
  error: string | undefined;
  /** Why files could not be brought, by their paths. */
  reasons: Map<string, string>;
}

/** What the pulls of each profile could not do, as it stands. The window is told whenever that changes. */
export class PullProblems {
  readonly #events: Pick<SyncEvents, 'push'>;
  readonly #known = new Map<string, Known>();

  constructor(events: Pick<SyncEvents, 'push'>) {
    this.#events = events;
  }

  /** Takes how a pull has ended, and answers whether anything is wrong that was not so before. */
  note(profileId: string, { result, failures, selection }: PullTally): boolean {
    const before = this.#known.get(profileId) ?? { error: undefined, reasons: new Map<string, string>() };
    // A pull that was stopped says nothing of what it has not come to.
    const error = result.error === pullStopped ? before.error : result.error;
    const left = [...before.reasons].filter(([relPath]) => !(result.ok && selection.has(relPath)));
    const found = failures.map((failure) => [failure.relPath, reasonOf(failure.error)] as const);
    const told = this.#of(profileId);
    this.#known.set(profileId, { error, reasons: new Map([...left, ...found]) });
    const problems = this.#of(profileId);
    if (!isDeepStrictEqual(problems, told)) {
      this.#events.push('onFolderSyncPullProblems', { profileId, problems });
    }
    const isNew = found.some(([relPath, reason]) => before.reasons.get(relPath) !== reason);
    return isNew || (error !== undefined && error !== before.error);
  }

  list(): ToldProblems[] {
    return [...this.#known.keys()].map((profileId) => ({ profileId, problems: this.#of(profileId) }));
  }

  forget(profileId: string): void {
    this.#known.delete(profileId);
  }

  #of(profileId: string): string[] {
    const known = this.#known.get(profileId);
    return known ? [...(known.error ? [known.error] : []), ...describeReasons(known.reasons)] : [];
  }
}

/** Says which files could not be brought, with each reason once; the same again, in whichever order they have failed. */
export function describeFailures(failures: PullTally['failures']): string[] {
  return describeReasons(failures.map(({ relPath, error }) => [relPath, reasonOf(error)]));
}

function describeReasons(reasons: Iterable<[string, string]>): string[] {
  const sorted = [...reasons].sort(([one], [other]) => (one < other ? -1 : 1));
  const groups = Map.groupBy(sorted, ([, reason]) => reason);
  return [...groups].map(([reason, files]) => {
    const names = files.slice(0, mostNamed).map(([relPath]) => `“${visibleName(relPath)}”`);
    const others = files.length - names.length;
    return `Not downloaded: ${names.join(', ')}${others > 0 ? ` and ${inThousands(others)} more` : ''}. ${reason}`;
  });
}

function reasonOf(error: unknown): string {
  if (hasCode(error, 'InvalidObjectState')) return 'Archived: restore it in the bucket, then pull again.';
  if (isDiskFull(error) || hasCode(error, 'InsufficientDiskSpace'))
    return 'The disk of this computer is full: free some space, then pull again.';
  if (hasCode(error, 'EPERM', 'EACCES', 'EBUSY'))
    return 'The file or its folder is locked by another program, or may not be changed.';
  const advice = adviseOn(error);
  if (advice) return `${advice.charAt(0).toUpperCase()}${advice.slice(1)}.`;
  // What the system tells ends with paths, and the file had another one each time while it was received.
  return messageOf(error).replace(/, \w+ '.*/s, '') || 'Download failed';
}

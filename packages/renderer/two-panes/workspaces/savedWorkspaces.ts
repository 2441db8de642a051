import { isRecord } from '../../answers/isRecord.ts';
import type { PaneLocation } from '../paneState.ts';

/** Two places that the user wants to find again side by side. */
export interface TwoPaneWorkspace {
  /** Made of the two places: the same places have the same id. */
  id: string;
  left: PaneLocation;
  right: PaneLocation;
  /** ISO 8601. */
  savedAt: string;
}

const entry = 'mirelo.two-pane.workspaces';
const most = 20;

/** Reads the saved ones, the newest first. What cannot be read of them is left out. */
export function loadTwoPaneWorkspaces(): TwoPaneWorkspace[] {
  try {
    const stored: unknown = JSON.parse(localStorage.getItem(entry) ?? '[]');
    return Array.isArray(stored) ? stored.flatMap(readWorkspace).slice(0, most) : [];
  } catch {
    return [];
  }
}

/** Puts these places first among the saved ones, and answers them all. */
export function saveTwoPaneWorkspace(left: PaneLocation, right: PaneLocation): TwoPaneWorkspace[] {
  const id = `${idOf(left)}|${idOf(right)}`;
  const workspace = { id, left: placeOf(left), right: placeOf(right), savedAt: new Date().toISOString() };
  const others = loadTwoPaneWorkspaces().filter((other) => other.id !== id);
  const workspaces = [workspace, ...others].slice(0, most);
  localStorage.setItem(entry, JSON.stringify(workspaces));
  return workspaces;
}

const idOf = ({ kind, bucket, prefix, localPath }: PaneLocation) =>
  `${kind}:${bucket || localPath}/${prefix}`;

const placeOf = ({ kind, bucket, prefix, localPath }: PaneLocation) => ({ kind, bucket, prefix, localPath });

function readWorkspace(stored: unknown): TwoPaneWorkspace[] {
  if (!isRecord(stored)) return [];
  const { id, savedAt } = stored;
  const [left, right] = [readPlace(stored.left), readPlace(stored.right)];
  return typeof id === 'string' && typeof savedAt === 'string' && left && right
    ? [{ id, left, right, savedAt }]
    : [];
}

function readPlace(stored: unknown): PaneLocation | undefined {
  if (!isRecord(stored)) return undefined;
  const { kind, bucket, prefix, localPath } = stored;
  if (typeof bucket !== 'string' || typeof prefix !== 'string') return undefined;
  return {
    kind: kind === 'local' ? 'local' : 's3',
    bucket,
    prefix,
    localPath: typeof localPath === 'string' ? localPath : '',
  };
}

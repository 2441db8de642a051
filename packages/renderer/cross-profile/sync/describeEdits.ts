import type { CrossProfileSyncPlan } from '@corvane/bridge/cross-profile/syncRelationship.ts';
import { pluralizeCount } from '../../text/formatNumbers.ts';

/** What becomes of objects that somebody has changed at the destination; nothing when there are none. */
export function describeEdits({
  editedObjects = 0,
  keptObjects = 0,
}: CrossProfileSyncPlan): string | undefined {
  const count = editedObjects + keptObjects;
  if (count === 0) return undefined;
  const isOne = count === 1;
  const changed = `${pluralizeCount(count, 'object')} ${isOne ? 'was' : 'were'} changed at the destination since the last run`;
  if (editedObjects > 0) return `${changed}, and will be replaced.`;
  return `${changed}, and ${isOne ? 'stays as it is' : 'stay as they are'}. What you delete there is copied again.`;
}

import type { RecentChange } from '@corvane/bridge/workbench/undo.ts';
import { undoRequests } from '@corvane/bridge/workbench/undo.ts';
import type { RequestRegistry } from '@corvane/shell';
import { holdClient, isSameOwner, type SignedIn } from '../../connections/index.ts';
import { failureOf, refuse } from '../../requests/answer.ts';
import { registerHandlers } from '../../requests/bridge.ts';
import { changeEach } from '../../requests/changeEach.ts';
import { logged } from '../../requests/loggedHandlers.ts';
import { placeOf } from '../../s3/places/jobPlaces.ts';
import { type KnowsMirrors, refuseMirrored } from '../../s3/places/mirrors.ts';
import type { HearsOfMoves, MovedObject } from '../../s3/places/movedObject.ts';
import { type KnowsJobs, refuseMeeting } from '../../s3/places/refuseMeeting.ts';
import { activeProfile, type Workbench } from '../mutationGuard.ts';
import type { RecentWrite, RecentWrites } from './recentWrites.ts';
import { undoWrite } from './undoWrite.ts';

interface Services extends SignedIn {
  workbench: Workbench & { writes: RecentWrites };
  work: KnowsJobs & KnowsMirrors & HearsOfMoves;
}

/** How many keys of a change the window gets to show. */
const mostShown = 5;

/** Shows the window which changes of the last half hour can be taken back, and takes them back. */
export function registerUndo(requests: RequestRegistry, services: Services): void {
  const { workbench, identity } = services;
  const { writes } = workbench;
  const isOwn = ({ owner }: RecentWrite) => isSameOwner(owner, identity.currentOwner());

  registerHandlers(
    requests,
    undoRequests,
  )(
    logged<typeof undoRequests>({
      zavuUndoList() {
        const all = changesOf(writes.list());
        const own = all.filter(([write]) => isOwn(write!));
        return {
          success: true,
          changes: own.map(describe).reverse(),
          elsewhere: all.length - own.length,
          withoutVersions: writes.listWithoutVersions(),
        };
      },

      async zavuUndoApply({ id }) {
        const change = writes.list().filter((write) => write.change === id && isOwn(write));
        const [first] = change;
        if (!first) return refuse('This cannot be taken back any more.', 'NotFound');
        const profile = activeProfile(workbench);
        const { bucketName: resource } = first;
        const operation = 'Take a change back';
        const check = workbench.profiles.check(profile, operation, resource);
        if (!check.allowed) return { success: false, ...check };
        try {
          const answer = await undoChange(services, change);
          const { undone, failed } = answer;
          const status = failed.length ? ('failed' as const) : ('success' as const);
          const detail = `${undone} of ${change.length} objects. ${failed[0]?.error ?? ''}`.trim();
          workbench.audit.append({ profile, operation, resource, status, detail });
          return { success: true, ...answer };
        } catch (error) {
          return failureOf(error, 'The change could not be taken back');
        }
      },
    }),
  );
}

const lastCopy =
  'This could be the last copy, so it stays. Delete it yourself if the object is back under its old name.';

/** The writes of each change, the oldest first. */
function changesOf(writes: RecentWrite[]): RecentWrite[][] {
  return [...Map.groupBy(writes, ({ change }) => change).values()];
}

function describe(change: RecentWrite[]): RecentChange {
  const { change: id, operation, bucketName } = change[0]!;
  const keys = [...new Set(change.map(({ key }) => key))];
  return {
    id,
    operation,
    bucketName,
    at: change.at(-1)!.at,
    count: keys.length,
    keys: keys.slice(0, mostShown),
  };
}

/** Takes back the writes of a change, the last one first: what was renamed is in its old place before it leaves the new one. */
async function undoChange(
  services: Services,
  change: RecentWrite[],
): Promise<{ undone: number; failed: { key: string; error: string }[] }> {
  const { writes } = services.workbench;
  const client = holdClient(services);
  const others = new Map(writes.list().map((write) => [`${write.bucketName}/${write.versionId}`, write]));
  const undone: MovedObject['to'][] = [];
  const undo = async (write: RecentWrite) => {
    const { before, now, eTag } = await undoWrite(client, write);
    undone.push({ bucketName: write.bucketName, key: write.key, eTag, versionId: now });
    writes.forget([write.id]);
    const next = before && others.get(`${write.bucketName}/${before}`);
    // Who has made what is back now can take that back, too, if it cannot be mistaken for what somebody writes later.
    if (next && now && now !== 'null' && now !== before)
      writes.save([{ ...next, versionId: now, madeAs: next.madeAs ?? next.versionId }]);
  };
  const deletions = change.filter(({ isDeletion }) => isDeletion);
  const made = change.filter(({ isDeletion }) => !isDeletion);
  const isRename = change[0]?.operation === 'renameObject';
  // The answer to its deletion may have been lost, or the old name is back already.
  if (!deletions.length && isRename)
    return { undone: 0, failed: change.map(({ key }) => ({ key, error: lastCopy })) };
  await refuseLoss(services, { deletions, made, isRename });
  const failed: { key: string; error: string }[] = [];
  for (const group of [deletions, made]) {
    const options = { lanes: 8, otherwise: 'It could not be brought back' };
    const outcome = await changeEach(group, options, undo);
    failed.push(...outcome.failed.map(({ key, error }) => ({ key, error })));
    // A renamed object stays under its new name until it has its old one back.
    if (failed.length) break;
  }
  const [to, from] = undone;
  if (isRename && to && from)
    services.work.tellMoved({ endpoint: services.identity.currentOwner()?.endpoint ?? 'aws', from, to });
  return { undone: undone.length, failed };
}

interface Undoing {
  deletions: RecentWrite[];
  made: RecentWrite[];
  isRename: boolean;
}

/** Fails where what goes away could be the last copy: a job takes it for its own one, or a mirror deletes the other. */
async function refuseLoss(services: Services, { deletions, made, isRename }: Undoing): Promise<void> {
  const { work } = services;
  const [first] = made;
  if (!first) return;
  const { bucketName } = first;
  const keys = made.map(({ key }) => key);
  await refuseMeeting(work, { takes: [placeOf(services, bucketName, '', keys)] });
  if (!isRename) return;
  for (const { key } of deletions)
    refuseMirrored(work, {
      from: placeOf(services, bucketName, first.key),
      to: placeOf(services, bucketName, key),
      isMove: true,
    });
}

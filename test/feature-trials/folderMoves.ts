/*
 * Moves folders and single objects through the program, and steers moves that are under way. While
 * a move may be running, its two places are linked in the ledger, so that a text given up at one
 * is not missed at the other. Each link lasts until a `parts` entry with the same `by`.
 */
import { describe, names, type Person } from './person.ts';

/** Moves a folder, which overwrites nothing. */
export async function moveFolder(person: Person): Promise<string> {
  const { api, ledger } = person;
  const sourcePrefix = await person.pickFullFolder();
  // Leaves out targets inside the source: for `one/` neither `one/` nor `one/dir/` can be picked.
  const destinationPrefix = person.pickFolder(sourcePrefix);
  const route = `${person.at(sourcePrefix)} to ${destinationPrefix}`;
  const planned = await api.prefixMovePlan({ bucketName: 'photos', sourcePrefix, destinationPrefix });
  if (!planned.success) return `cannot move ${route}: ${describe(planned)}`;
  const links = [person.at(sourcePrefix), person.at(destinationPrefix)] as const;
  const planId = planned.plan.id;
  // The job has no id before it starts, so the link first goes by that of the plan.
  ledger.add({ links, by: planId });
  const reply = await api.prefixMoveStart({ planId, confirm: true });
  // The link of the job comes before the end of the other one, which leaves no gap between them.
  // If the start fails, no link remains.
  if (reply.success) ledger.add({ links, by: reply.job.id });
  ledger.add({ parts: planId });
  return `moves ${route}: ${describe(reply)}`;
}

/** Halts, resumes, retries or discards a move. */
export async function directMove({ api, ledger, lots }: Person): Promise<string> {
  const listed = await api.prefixMoveList();
  if (!listed.success || listed.jobs.length === 0) return '';
  // Only completed jobs lose their link. Halted or failed ones may still hold texts at both
  // places.
  for (const { id, status } of listed.jobs) if (status === 'completed') ledger.add({ parts: id });
  const { id, status, sourcePrefix } = lots.pick(listed.jobs);
  const orders = [
    'prefixMoveHalt',
    'prefixMoveResume',
    'prefixMoveResume',
    'prefixMoveRetryFailures',
  ] as const;
  const order = lots.pick([...orders, 'prefixMoveDiscard'] as const);
  // Each order has to be a method that takes the id of a job.
  return `${order} of ${sourcePrefix}, ${status}: ${describe(await api[order](id))}`;
}

/** Renames one object, which overwrites nothing. */
export async function rename(person: Person): Promise<string> {
  const { api, ledger, lots } = person;
  const sourceKey = await person.pickKey();
  const destinationKey = person.pickFolder() + lots.pick(names);
  const by = person.newId();
  // Links compare by prefix, so whole keys work as well as folders.
  ledger.add({ links: [person.at(sourceKey), person.at(destinationKey)], by });
  const reply = await api.renameObject({ bucketName: 'photos', sourceKey, destinationKey });
  ledger.add({ parts: by });
  return `renames ${person.at(sourceKey)} to ${destinationKey}: ${describe(reply)}`;
}

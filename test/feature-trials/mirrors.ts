import type { CrossProfileSyncRelationship } from '@corvane/bridge/cross-profile/syncRelationship.ts';
import { describe, isIn, type Person, placeOf } from './person.ts';

/** Saves a pair of folders that are kept alike, in place of the one before, and runs it. */
export async function mirror(person: Person): Promise<string> {
  const { api, ledger, lots } = person;
  const listed = await api.crossProfileSyncListProfiles();
  if (!listed.success) return `has no pairs: ${describe(listed)}`;
  const [pair] = listed.profiles;
  if (pair && lots.isDrawn(0.7)) {
    // The program may have been killed right after it had saved the pair.
    if (!ledger.knows(pair.id)) await agree(person, pair);
    const compared = await api.crossProfileSyncPreview({ profileId: pair.id });
    if (!compared.success) return `cannot compare ${pair.name}: ${describe(compared)}`;
    const replaced = compared.plan.sample.filter(({ action }) => action !== 'copy');
    const given = await ledger.giveUp(
      isIn(...replaced.map(({ relativeKey }) => placeOf(pair.destination) + relativeKey)),
    );
    const reply = await api.crossProfileSyncStart(pair.id);
    return `runs the ${pair.mode} ${pair.name}, without ${given}: ${describe(reply)}`;
  }
  if (pair) {
    const reply = await api.crossProfileSyncDeleteProfile(pair.id);
    if (reply.success) {
      ledger.add({ spares: pair.id });
      ledger.add({ parts: pair.id });
    }
    return `forgets the pair ${pair.name}: ${describe(reply)}`;
  }
  const [source, destination] = await person.pickRoute();
  const mode = lots.pick(['update', 'mirror'] as const);
  const route = `${placeOf(source)} to ${placeOf(destination)}`;
  const reply = await api.crossProfileSyncSaveProfile({
    ...{ name: route, source, destination, mode },
    deletePolicy: { enabled: true, maxDeletePercentage: 100 },
  });
  if (!reply.success) return `cannot keep alike ${route}: ${describe(reply)}`;
  await agree(person, reply.profile);
  return `keeps alike by ${mode} ${route}`;
}

/** Gives up what is at the destination of an exact copy, and what comes there. Any copy goes when its original does. */
async function agree({ ledger }: Person, pair: CrossProfileSyncRelationship): Promise<void> {
  const { id: by, mode } = pair;
  const [from, to] = [pair.source, pair.destination].map(placeOf) as [string, string];
  ledger.add({ links: [from, to], by });
  if (mode !== 'mirror') return;
  ledger.add({ dooms: [to], by });
  await ledger.giveUp(isIn(to));
}

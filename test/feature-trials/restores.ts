import { describe, isIn, type Person } from './person.ts';

/** Brings an earlier version of an object back, where the bucket keeps any. */
export async function restore(person: Person): Promise<string> {
  const { api, ledger, lots } = person;
  const key = await person.pickKey();
  const listed = await api.listObjectVersions({ bucketName: 'photos', prefix: key });
  const earlier = listed.success
    ? listed.versions.filter((version) => !version.isLatest && version.key === key)
    : [];
  if (earlier.length === 0) return '';
  const { versionId = 'null' } = lots.pick(earlier);
  const place = person.at(key);
  const by = person.newId();
  // What is saved there while the user decides, nobody has seen.
  ledger.add({ dooms: [place], by });
  const hidden = await ledger.hide((await ledger.see()).filter(isIn(place)));
  const reply = await api.restoreObjectVersion({ bucketName: 'photos', key, versionId });
  ledger.add({ spares: by });
  return `restores ${versionId} of ${place} over ${hidden}: ${describe(reply)}`;
}

/** Brings a folder back to how it was a moment ago. */
export async function goBack(person: Person): Promise<string> {
  const { api, ledger, lots } = person;
  const prefix = person.pickFolder();
  const timestamp = new Date(Date.now() - lots.next() * 5000).toISOString();
  const planned = await api.timeTravelPlanRestore({ bucketName: 'photos', prefix, timestamp });
  if (!planned.success) return '';
  const { planId, toRestore, toDelete } = planned;
  const changed = [...toDelete, ...toRestore.map(({ key }) => key)].map((key) => person.at(key));
  const hidden = await ledger.hide((await ledger.see()).filter(({ at }) => changed.includes(at)));
  const reply = await api.timeTravelExecuteRestore({ bucketName: 'photos', planId, confirm: true });
  return `goes back in ${person.at(prefix)} over ${hidden}: ${describe(reply)}`;
}

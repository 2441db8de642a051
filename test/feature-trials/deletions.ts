import { describe, isIn, type Person } from './person.ts';

/** Deletes an object or a folder after the question that names it. */
export async function remove(person: Person): Promise<string> {
  const { api, ledger, lots } = person;
  const isFolder = lots.isDrawn(0.4);
  const key = isFolder ? await person.pickFullFolder() : await person.pickKey();
  const place = person.at(key);
  const by = `deletion ${person.newId()}`;
  ledger.add({ dooms: [place], by });
  const given = await ledger.giveUp(isIn(place));
  person.log(`deletes ${place}: ${given}`);
  const reply = isFolder
    ? await api.deleteFolder({ bucketName: 'photos', folderPrefix: key })
    : await api.deleteObjects({ bucketName: 'photos', keys: [key] });
  if ('code' in reply && reply.code === 'UnfinishedMove') given.keep();
  ledger.add({ spares: by });
  return `has deleted ${place}: ${describe(reply)}`;
}

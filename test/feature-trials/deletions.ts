import type { GivenUp } from './ledger.ts';
import { describe, isIn, type Person } from './person.ts';

/** Deletes an object or a folder after the question that names it. */
export const remove = async (person: Person): Promise<string> => (await deleteSome(person)).done;

/** Also answers where that was, and what was given up by it. */
export async function deleteSome(person: Person): Promise<{ done: string; place: string; given: GivenUp }> {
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
  return { done: `has deleted ${place}: ${describe(reply)}`, place, given };
}

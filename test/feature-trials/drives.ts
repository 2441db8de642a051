/*
 * Changes one file through a drive engine on the bucket of the first account, whoever is signed
 * in. It looks at the item, picks what can be done with it, and passes the ETag it saw along with
 * the change. The ledger hears of it before and after, so that a conflict copy is noted where it
 * really ends up.
 */
import { dirname } from 'node:path/posix';
import { hasCode } from '../../packages/main/errors/awsErrors.ts';
import { TestDrives } from '../../packages/main/native-drive/testDrives.ts';
import { bareETag } from '../../packages/main/s3/eTags.ts';
import { contentOf } from '../sync-trials/contents.ts';
import { folders, names, type Person } from './person.ts';

const driveId = 'drive';

/** Saves, renames or deletes a file in Finder or Explorer, on another computer with the same bucket as a drive. */
export async function useDrive(person: Person): Promise<string> {
  const { ledger, lots } = person;
  const { keys, endpoint } = person.storages.find(({ name }) => name === 'here')!;
  person.drive ??= new TestDrives(keys, endpoint);
  const { engine } = person.drive;
  const key = lots.pick(folders) + lots.pick(names);
  const at = person.at(key, 'here');
  const id = `f:${key}`;
  try {
    // A missing file is no failure here: the item stays undefined, and creating is the one order
    // left.
    const item = await engine.stat(driveId, id).catch((error) => {
      if (!hasCode(error, 'NOT_FOUND')) throw error;
    });
    const baseEtag = item?.etag;
    // The ledger compares bare ETags, while the engine gets its own form back as `baseEtag`.
    const seen = bareETag(baseEtag ?? undefined);
    const order = lots.pick(item ? ['save', 'save', 'delete', 'move'] : ['create']);
    if (order === 'move') {
      const [folder, name] = [lots.pick(folders), lots.pick(names)].map(String) as [string, string];
      const to = folder + name;
      const by = person.newId();
      // During the move the text may be seen at either place, so giving it up at one must count
      // for the other.
      ledger.add({ links: [at, person.at(to, 'here')], by });
      const parentId = `d:${dirname(to)}/`;
      // For `one/dir/a.txt` the parent is `d:one/dir/`, 10 characters long. Less the 2 of `d:`,
      // the slice starts at 8 and leaves `a.txt`.
      await engine.move(driveId, { id, parentId, name: to.slice(parentId.length - 2), baseEtag });
      ledger.add({ parts: by });
      return `moves ${at} to ${to} in a drive`;
    }
    // The ETag must match, too, or a newer text that was not seen here would be given up.
    const given = await ledger.giveUp((text) => text.at === at && text.eTag === seen);
    if (order === 'delete') {
      await engine.delete(driveId, { id, baseEtag });
      return `deletes ${given} at ${at} in a drive`;
    }
    const text = person.newId();
    const begun = ledger.length;
    const sourcePath = person.drive.stage(contentOf(text));
    const { item: saved, conflictCopy } = await engine.write(driveId, { id, sourcePath, baseEtag });
    // Drops the `f:` from the id, so `f:one/a.txt` becomes `one/a.txt`.
    const place = (conflictCopy ?? saved).id.slice(2);
    // The text went into a copy, so the one it was meant to replace is still needed.
    if (conflictCopy) given.keep();
    ledger.wrote(text, person.at(place, 'here'), begun);
    return `saves ${text} over ${given} in a drive, at ${place}`;
  } catch (error) {
    return `cannot change ${at} in a drive: ${error}`;
  }
}

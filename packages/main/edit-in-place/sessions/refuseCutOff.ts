import { dirname } from 'node:path';
import type { FileContent } from '@corvane/bridge/edit-in-place/editSession.ts';
import { isDiskFullAt, lacksItsEnd } from '../../disk/cutOff.ts';
import { codedError } from '../../errors/codedError.ts';
import type { EditedObject } from './editedObject.ts';
import { isSameSave } from './fileWatch.ts';

/**
 * Fails for a save that a full disk may have cut off: it must not replace the whole text in the bucket, neither now nor when there
 * is room again. The next save of its program is sent.
 */
export async function refuseCutOff(edit: EditedObject, content: FileContent): Promise<void> {
  if (!(await mayBeCutOff(edit, content))) return;
  edit.note({ cutOff: content }, 'changed');
  throw codedError(
    'NotSent',
    `${edit.record.fileName} was not uploaded: its last save may be cut off, as happens when a disk is full. Make sure that this computer’s disk has room, then save it again in its program.`,
  );
}

async function mayBeCutOff({ record }: EditedObject, content: FileContent): Promise<boolean> {
  const { cutOff, localPath, synced } = record;
  if (synced?.sha256 === content.sha256) return false;
  if ((cutOff && isSameSave(cutOff, content)) || (await isDiskFullAt(dirname(localPath)))) return true;
  // A program that saves the same once more means it.
  if (cutOff?.sha256 === content.sha256) return false;
  const isEmptied = content.size === 0 && (synced?.size ?? 0) > 0;
  return isEmptied || (await lacksItsEnd(localPath, content.size));
}

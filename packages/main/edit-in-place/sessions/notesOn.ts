import { preserveNotesFromHead } from '../../s3/preservation.ts';
import type { ReplacedObject } from '../../s3/readReplaced.ts';

/** What saves do not keep of an object, in sentences for the user; nothing when all stays. */
export function notesOn({ head, lacksTags }: ReplacedObject): string[] | undefined {
  const notes = preserveNotesFromHead(head);
  if (lacksTags) {
    notes.unshift(
      'Object tags could not be read (access denied); saved edits will carry no tags. Check s3:GetObjectTagging.',
    );
  }
  return notes.length > 0 ? notes : undefined;
}

/*
 * Turns a failed upload start into a sentence for the user, going by the error's name first and by
 * its message second.
 */
import { messageOf } from '../../answers/messageOf.ts';

const sentences: Record<string, string> = {
  DialogError: "Couldn't open file selector. Please try again.",
  IPCCommunicationError: 'Something went wrong. Try restarting the app.',
};

/** Why uploads could not be started, for the user. */
export function describeUploadFailure(error: unknown): string {
  const message = messageOf(error, "Couldn't start upload.");
  const name = error instanceof Error ? error.name : '';
  // The name decides before the text: a DialogError whose message mentions "permission" still gets
  // the sentence about the file selector.
  if (Object.hasOwn(sentences, name)) return sentences[name]!;
  if (message.includes('permission')) return 'Permission denied. Check your file permissions.';
  if (message.includes('ENOENT')) return 'File not found. It may have been moved or deleted.';
  return message;
}

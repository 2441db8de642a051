import type { TextEdit } from '@corvane/bridge/objects/objectText.ts';
import { isKey, isText, requireInput } from '../../requests/inputs.ts';
import { largestText } from './textLimit.ts';
import { isSavableType } from './textTypes.ts';

/** Whether an ETag is one by which a newer object can be told from the one that was opened. */
export function isExpectedETag(eTag: string): boolean {
  return /^"?[0-9a-f-]{8,}"?$/i.test(eTag);
}

/** Looks at what the window wants to save, and fails with the reason why it cannot be. */
export function validateTextObjectEdit(edit: TextEdit) {
  const { key, content, createBackup } = edit;
  const [bucketName, expectedETag, contentType] = [
    edit.bucketName,
    edit.expectedETag,
    edit.contentType ?? 'text/plain; charset=utf-8',
  ].map((text: unknown) => (isText(text) ? text.trim() : '')) as [string, string, string];
  const isNamed = bucketName && !/\p{Cc}/u.test(bucketName) && isKey(key) && !key.includes('\0');
  requireInput(isNamed, 'Bucket and object key are required', 'Error');
  requireInput(
    isExpectedETag(expectedETag),
    'A valid source ETag is required for conflict-safe editing',
    'Error',
  );
  requireInput(isText(content), 'The edited text is missing', 'Error');
  const isSmall = Buffer.byteLength(content) <= largestText;
  requireInput(isSmall, 'Edited text must be 5 MiB or smaller', 'Error');
  requireInput(
    isSavableType(contentType),
    'Edit-in-place only supports text-compatible content types',
    'Error',
  );
  return { bucketName, key, content, expectedETag, contentType, createBackup: createBackup !== false };
}

export type ValidEdit = ReturnType<typeof validateTextObjectEdit>;

/** Where an object is kept as it was before it is edited. */
export function buildTextEditBackupKey(key: string, time = new Date()): string {
  const nameStart = key.lastIndexOf('/') + 1;
  const stamp = time.toISOString().replace(/[:.]/g, '-');
  return `${key.slice(0, nameStart)}.mirelo-edit-backups/${key.slice(nameStart)}.${stamp}`;
}

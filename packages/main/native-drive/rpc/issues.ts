import { type DriveErrorCode, toDriveError } from '../engine/driveError.ts';
import { nameOf } from '../items/itemIds.ts';
import type { Call } from './methods.ts';

/** What the user has asked for with a method, as the drive's card says it. */
const actions: Record<string, string> = {
  'drive.fetch': 'Open',
  'drive.fetchRange': 'Open',
  'drive.create': 'Add',
  'drive.write': 'Save',
  'drive.move': 'Rename or move',
  'drive.delete': 'Delete',
};

/** What the file manager does not explain. That a sign-in or the network is missing shows as the drive's state. */
const reportedCodes: readonly DriveErrorCode[] = [
  'READ_ONLY',
  'ACCESS_DENIED',
  'ARCHIVED',
  'NOT_SUPPORTED',
  'FOLDER_TOO_LARGE',
  'NO_SPACE',
  'NOT_EMPTY',
  'INVALID_NAME',
  'CONFLICT',
  'INTERNAL',
];

/** Shows a refusal on the drive's card. */
export function noteRefusal(method: string, { engine, driveId, names, params }: Call, error: unknown): void {
  const action = actions[method];
  const { code, message } = toDriveError(error, 'the request');
  // The operating system opens a file again that has just changed.
  if (!action || !reportedCodes.includes(code) || (action === 'Open' && code === 'CONFLICT')) return;
  const name = itemName(names.toPath, params) ?? (params.name ? String(params.name) : 'an item');
  engine.noteIssue(driveId, { action, name, code, message });
}

function itemName(toPath: (id: string) => string, { id }: Call['params']): string | undefined {
  try {
    return typeof id === 'string' ? nameOf(toPath(id)) : undefined;
  } catch {
    return undefined;
  }
}

import type { ItemKind } from './item.ts';

/** The drive's top folder. Other folders are "d:photos/2026/", files "f:photos/a.jpg", relative to the drive's prefix. */
export const DRIVE_ROOT_ID = 'root';

/** A text that names no item, or no folder where one is needed. */
export class DriveIdError extends Error {
  override readonly name = 'DriveIdError';
}

export type ParsedItemId = { kind: 'root' } | { kind: ItemKind; relativeKey: string };

const mostUnits = 2048;

/** The prefix of a drive as it is kept: without slashes at its ends. */
export function normalizeDrivePrefix(prefix: string | undefined | null): string {
  return (prefix ?? '').replace(/^\/+|\/+$/g, '');
}

export function fullKey(drivePrefix: string, relativeKey: string): string {
  return drivePrefix ? `${drivePrefix}/${relativeKey}` : relativeKey;
}

/** Nothing for keys outside the drive. */
export function relativeKeyOf(drivePrefix: string, key: string): string | null {
  if (!drivePrefix) return key;
  return key.startsWith(`${drivePrefix}/`) ? key.slice(drivePrefix.length + 1) : null;
}

export function parseItemId(id: unknown): ParsedItemId {
  const invalid = () => new DriveIdError('Invalid item identifier');
  if (typeof id !== 'string' || id.length > mostUnits) throw invalid();
  if (id === DRIVE_ROOT_ID) return { kind: 'root' };
  const relativeKey = id.slice(2);
  if (!relativeKey || relativeKey.includes('\0')) throw invalid();
  const isFolder = relativeKey.endsWith('/');
  const segments = (isFolder ? relativeKey.slice(0, -1) : relativeKey).split('/');
  if (segments.some((segment) => ['', '.', '..'].includes(segment))) throw invalid();
  if (!id.startsWith(isFolder ? 'd:' : 'f:')) throw invalid();
  return { kind: isFolder ? 'folder' : 'file', relativeKey };
}

/** Empty for the root, or else with a slash at its end. */
export function containerRelativePrefix(id: string): string {
  if (id === DRIVE_ROOT_ID) return '';
  if (id.startsWith('d:') && id.endsWith('/') && id.length > 3) return id.slice(2);
  throw new DriveIdError(`Not a folder identifier: ${id.slice(0, 64)}`);
}

export function folderId(relativePrefix: string): string {
  if (!relativePrefix) return DRIVE_ROOT_ID;
  return `d:${relativePrefix}${relativePrefix.endsWith('/') ? '' : '/'}`;
}

export function fileId(relativeKey: string): string {
  return `f:${relativeKey}`;
}

export function childId(containerId: string, name: string, kind: ItemKind): string {
  const relativeKey = containerRelativePrefix(containerId) + name;
  return kind === 'folder' ? folderId(relativeKey) : fileId(relativeKey);
}

export function parentIdOf(id: string): string {
  return splitId(id).parentId;
}

export function nameOf(id: string): string {
  return splitId(id).name;
}

/** The root's parent is the root. */
export function splitId(id: string): { parentId: string; name: string } {
  const parsed = parseItemId(id);
  if (parsed.kind === 'root') return { parentId: DRIVE_ROOT_ID, name: '' };
  const path = parsed.relativeKey.replace(/\/$/, '');
  const end = path.lastIndexOf('/') + 1;
  return { parentId: folderId(path.slice(0, end)), name: path.slice(end) };
}

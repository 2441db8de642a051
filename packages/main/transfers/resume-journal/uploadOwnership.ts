import { resolve } from 'node:path';
import type { Owner } from '@corvane/bridge/connections/owner.ts';
import { isSameOwner } from '../../connections/index.ts';
import { isEditInPlaceUploadState, type UploadStateEntry, type UploadStates } from './uploadStateEntry.ts';
import { makeUploadStateKey } from './uploadStateKey.ts';

/** Which local file goes where. */
export type UploadPlace = Pick<UploadStateEntry, 'bucketName' | 's3Key' | 'filePath'>;

/** The key under which the owner's row of an upload stands, which in rows of earlier versions has other forms. */
export function findUploadState(
  rows: UploadStates,
  { bucketName, s3Key, filePath }: UploadPlace,
  owner: Owner,
): string | undefined {
  const stateKey = makeUploadStateKey(bucketName, s3Key, filePath);
  const row = rows[stateKey];
  if (row && isSameOwner(row, owner)) return stateKey;
  const path = resolve(filePath);
  for (const [key, other] of Object.entries(rows)) {
    if (other.s3Key !== s3Key || other.bucketName !== bucketName || resolve(other.filePath) !== path)
      continue;
    // What is cancelled and out of the way stays there until its parts are gone.
    if (!other.canceled && isSameOwner(other, owner)) return key;
  }
  return undefined;
}

interface ClaimedUploadState {
  stateKey: string;
  /** The owner's row, which now stands under `stateKey`. */
  entry: UploadStateEntry | undefined;
  /** Whether any row has moved. */
  changed: boolean;
}

/**
 * Makes the current key of an upload the owner's: their row moves there from wherever it stood, and the row of another
 * sign-in that uploads the same file to the same place moves to a key of its own.
 */
export function claimUploadState(rows: UploadStates, place: UploadPlace, owner: Owner): ClaimedUploadState {
  const stateKey = makeUploadStateKey(place.bucketName, place.s3Key, place.filePath);
  const foundKey = findUploadState(rows, place, owner);
  const standing = rows[stateKey];
  if (foundKey === stateKey) return { stateKey, entry: standing, changed: false };
  if (standing) setAside(rows, stateKey, standing);
  const entry = foundKey === undefined ? undefined : rows[foundKey];
  if (foundKey !== undefined && entry) {
    delete rows[foundKey];
    rows[stateKey] = entry;
  }
  return { stateKey, entry, changed: Boolean(standing || entry) };
}

function setAside(rows: UploadStates, stateKey: string, row: UploadStateEntry): void {
  delete rows[stateKey];
  const ownKey = makeUploadStateKey(row.bucketName, row.s3Key, row.filePath);
  rows[`${ownKey}#${row.uploadId}`] = row;
}

/**
 * Makes way for an upload that the owner has just asked for: takes aside what their cancelled uploads to the same object
 * have left, and other files' interrupted ones, which would go on later and replace this one. One that starts `anew` does
 * not go on with those of its own file either. Answers what is aside now.
 */
export function setObsoleteAside(
  rows: UploadStates,
  { bucketName, s3Key, filePath }: UploadPlace,
  owner: Owner,
  anew = false,
): UploadStateEntry[] {
  const obsolete: UploadStateEntry[] = [];
  for (const [stateKey, row] of Object.entries(rows)) {
    if (row.s3Key !== s3Key || row.bucketName !== bucketName || !isSameOwner(row, owner)) continue;
    const isOfFile = resolve(row.filePath) === resolve(filePath);
    const isInTheWay = !isEditInPlaceUploadState(row) && (isOfFile ? anew : row.status !== 'paused');
    if (!row.canceled && !isInTheWay) continue;
    setAside(rows, stateKey, { ...row, canceled: true });
    obsolete.push(row);
  }
  return obsolete;
}

/** Keeps the owner's row of an upload, or with null removes it. Answers whether anything has changed. */
export function replaceUploadState(
  rows: UploadStates,
  place: UploadPlace,
  entry: UploadStateEntry | null,
  owner: Owner,
): boolean {
  if (entry) {
    const { stateKey } = claimUploadState(rows, place, owner);
    rows[stateKey] = entry;
    return true;
  }
  const stateKey = findUploadState(rows, place, owner);
  return stateKey !== undefined && delete rows[stateKey];
}

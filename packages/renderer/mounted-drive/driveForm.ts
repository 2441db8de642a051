/*
 * Keeps the rules for a new drive's form apart from the components that show it. The form holds
 * what was typed, with sizes and ages as text; isDriveFormReady judges it, toRequest turns it into
 * the request for the bridge, and detailsOf words the same choices for the user. toRequest checks
 * nothing itself, so readiness has to be asked first.
 */
import type { CacheMode, StartDriveRequest } from '@corvane/bridge/mounted-drive/drives.ts';

/** What the user has entered for a new drive. */
export interface DriveForm {
  mountPath: string;
  allowWrites: boolean;
  isEncrypted: boolean;
  cryptPassword: string;
  cryptSaltPassword: string;
  retainsReads: boolean;
  cacheMaxSizeMiB: string;
  cacheMaxAgeHours: string;
}

/**
 * These defaults give a read-only, unencrypted drive with cache mode "off".
 */
export const emptyDriveForm: DriveForm = {
  mountPath: '',
  allowWrites: false,
  isEncrypted: false,
  cryptPassword: '',
  cryptSaltPassword: '',
  retainsReads: false,
  cacheMaxSizeMiB: '10240',
  cacheMaxAgeHours: '168',
};

/** Shorter ones the main process refuses. */
export const shortestPassword = 8;

/**
 * The limits are inclusive: 128 passes and 127 doesn't. Empty text counts as 0 and other
 * non-numbers as NaN, so both fail. The cache limits are checked even when no cache is chosen,
 * because toRequest sends them regardless.
 */
export function isDriveFormReady(form: DriveForm): boolean {
  return (
    form.mountPath !== '' &&
    Number(form.cacheMaxSizeMiB) >= 128 &&
    Number(form.cacheMaxAgeHours) >= 1 &&
    hasPasswords(form)
  );
}

/**
 * Only the main password is measured, and only with encryption on; the salt password takes no
 * part.
 */
export function hasPasswords({ isEncrypted, cryptPassword }: DriveForm): boolean {
  return !isEncrypted || cryptPassword.length >= shortestPassword;
}

/**
 * Passwords left in the form after encryption is switched off are dropped here, so they don't
 * reach the request.
 */
export function passwordsOf({ isEncrypted, cryptPassword, cryptSaltPassword }: DriveForm) {
  return isEncrypted ? { cryptPassword, cryptSaltPassword } : {};
}

/**
 * Keeping reads outranks writing when the cache mode is chosen. Writes alone give "writes" with
 * persistCache false; writes with kept reads give "full" with persistCache true, and readOnly is
 * false in both.
 */
export function toRequest(form: DriveForm, place: { bucket: string; prefix: string }): StartDriveRequest {
  const { mountPath, allowWrites, retainsReads } = form;
  const cacheMode: CacheMode = retainsReads ? 'full' : allowWrites ? 'writes' : 'off';
  return {
    ...place,
    ...{ mountPath, readOnly: !allowWrites, cacheMode, persistCache: retainsReads },
    cacheMaxSizeMiB: Number(form.cacheMaxSizeMiB),
    cacheMaxAgeHours: Number(form.cacheMaxAgeHours),
    ...passwordsOf(form),
    confirm: true,
  };
}

/** What the user is to know before a drive is mounted. */
export function detailsOf(form: DriveForm): string[] {
  // The cache sentence is chosen in the same order as cacheMode in toRequest, so the two must
  // change together. Allowing writes adds the two warnings of whatWritingLoses, making nine
  // entries instead of seven.
  const { isEncrypted, retainsReads, allowWrites, cacheMaxSizeMiB, cacheMaxAgeHours } = form;
  return [
    isEncrypted
      ? 'Uses the documented rclone crypt format (standard filename encryption and encrypted directory names), readable by any correctly configured rclone client.'
      : 'Objects retain their existing S3 representation; no client-side encryption layer is added.',
    retainsReads
      ? `Full local plaintext cache, capped at ${cacheMaxSizeMiB} MiB and aged after ${cacheMaxAgeHours} hours, retained across clean unmounts.`
      : allowWrites
        ? 'Read/write mount with a plaintext write cache and a 5-second write-back delay. Files not yet on S3 are never deleted: unmounting waits for them, and anything left uploads later.'
        : 'Read-only mount with VFS content cache disabled.',
    ...(allowWrites ? whatWritingLoses : []),
    'Encryption passwords remain in memory, are obscured over stdin for rclone, and are never saved or placed in command-line arguments.',
    "Signs requests for the bucket's own Region with short-lived keys that Corvane renews while the drive is mounted.",
    'Folder listings refresh every minute (5 minutes with cached reads); Refresh shows changes made elsewhere at once.',
    'Cached-read mode is best-effort for previously downloaded files; unseen paths and refreshed directory listings still require connectivity.',
    'Request totals and bytes are open-ended until unmounted.',
  ];
}

/** What rclone cannot keep. */
export const whatWritingLoses = [
  'A file that is saved through the drive loses the type, tags, metadata and access rights that its object had.',
  'It also replaces what somebody else has saved there within the last minute (5 minutes with cached reads).',
];

import { ask, request } from '../declare.ts';
import type { Answer, CodedFailure } from '../failure.ts';

/** A folder of a bucket in which a vault is. */
export interface VaultPlace {
  bucketName: string;
  /** Empty for the bucket's root. */
  prefix: string;
}

/** A file in a vault: its true name is known only while the vault is open. */
export interface VaultFile {
  key: string;
  name: string;
  /** In bytes, as it is without its encryption. */
  size: number;
  /** ISO text. */
  addedAt: string | undefined;
}

export interface OpenVault {
  vaultId: string;
  /** By name. */
  files: VaultFile[];
  /** How many files another password opens. */
  unreadable: number;
}

/** Files in a bucket that only a password opens. */
export const vaultRequests = {
  /** Makes a vault where there is none. */
  zavuVaultInitialize: request<VaultPlace & { password: string }, Answer<OpenVault>>(
    'zavu:vault:initialize',
    'checked',
  ),
  /**
   * Fails with the code "NoVault" where there is none, with "KeyMissing" where its files are but not its key file, and with
   * "WrongPassword" for another password, also an empty one.
   */
  zavuVaultOpen: request<VaultPlace & { password: string }, Answer<OpenVault>>('zavu:vault:open', 'reads'),
  /** Forgets the key of an open vault. */
  zavuVaultClose: request<{ vaultId: string }, { success: true }>('zavu:vault:close', 'reads'),
  /** Lets the user choose the file to add next. */
  zavuVaultChooseFile: ask<
    | { success: true; fileId: string; name: string; size: number }
    | { success: false; canceled: true }
    | CodedFailure
  >('zavu:vault:chooseFile', 'reads'),
  /** Encrypts the chosen file on this computer and sends it. `runId` names its progress, in percent. */
  zavuVaultAddFile: request<{ vaultId: string; fileId: string; runId: string }, Answer<{ file: VaultFile }>>(
    'zavu:vault:addFile',
    'checked',
  ),
  /** Saves a file where the user wants it, once all of it is there and unchanged. */
  zavuVaultDownloadFile: request<
    { vaultId: string; key: string; runId: string },
    { success: true; filePath: string } | { success: false; canceled: true } | CodedFailure
  >('zavu:vault:downloadFile', 'reads'),
};

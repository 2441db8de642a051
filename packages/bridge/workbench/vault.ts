import { ask, request } from '../declare.ts';

/** Files in a bucket that only a password opens. */
export const vaultRequests = {
  zavuVaultInitialize: request('zavu:vault:initialize', 'checked'),
  zavuVaultOpen: request('zavu:vault:open', 'reads'),
  zavuVaultChooseFile: ask('zavu:vault:chooseFile', 'reads'),
  zavuVaultAddFile: request('zavu:vault:addFile', 'checked'),
  zavuVaultDownloadFile: request('zavu:vault:downloadFile', 'reads'),
};

/*
 * Names the parts of the program's services that edit sessions call, so that a caller, such as a
 * test, has to supply no more than these.
 */
import type { Shell, ShellWindow } from '@corvane/shell';
import type { LastingSignIn, S3ClientManager } from '../../connections/index.ts';
import type { TransferJournal, Transfers } from '../../transfers/index.ts';
import type { Workbench } from '../../workbench/index.ts';

/** What edit sessions work with. */
export interface EditServices extends LastingSignIn {
  shell: Pick<Shell, 'records' | 'system' | 'userDataFolder'>;
  /**
   * Adds regionOf to what the sign-in needs; a new session records its bucket's region with it.
   */
  clients: LastingSignIn['clients'] & Pick<S3ClientManager, 'regionOf'>;
  transfers: Pick<Transfers, 'openFetcher'> & {
    uploads: Pick<Transfers['uploads'], 'uploadEdit' | 'discardEdits'>;
  };
  transferJournal: Pick<TransferJournal, 'recordTransfer' | 'updateTransfer'>;
  workbench: Workbench;
  getMainWindow(): Pick<ShellWindow, 'page'> | null;
  /** Tests notice saves sooner with a smaller one than 1. */
  watchPace?: number;
}

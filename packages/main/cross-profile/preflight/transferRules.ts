import type {
  CrossProfileTransferOptions,
  CrossProfileTransferRequest,
} from '@corvane/bridge/cross-profile/transferJob.ts';

/**
 * Looks over what the window has sent. Fails with what is wrong; otherwise answers it with all options, buckets without blanks
 * around them, and each key once.
 */
export function requireTransfer(
  _request: CrossProfileTransferRequest,
): CrossProfileTransferRequest & { options: CrossProfileTransferOptions } {
  throw new Error('To be built.');
}

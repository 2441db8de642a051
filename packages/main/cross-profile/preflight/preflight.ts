import type { CrossProfilePreflightResult } from '@corvane/bridge/cross-profile/preflight.ts';
import type { CrossProfileTransferRequest } from '@corvane/bridge/cross-profile/transferJob.ts';
import type { AccountClients } from '../../connections/index.ts';

/** Finds out whether a transfer can begin, and how the objects get across. Changes nothing, and never fails. */
export async function preflight(
  _accounts: AccountClients,
  _request: CrossProfileTransferRequest,
): Promise<CrossProfilePreflightResult> {
  throw new Error('To be built.');
}

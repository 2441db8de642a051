/*
 * Picks the one operation and region that a transfer's cost is reckoned by, depending on which of
 * its sides are at AWS.
 */
import type {
  CrossProfileLocation,
  CrossProfileTransferRequest,
} from '@corvane/bridge/cross-profile/transferJob.ts';
import { savedAccountsStore } from '../connections/index.ts';
import type { BillableOperationRequest } from '../cost/index.ts';
import type { Route } from './place.ts';

interface Transfer extends Route {
  strategy: CrossProfileTransferRequest['strategy'];
}

/** What AWS bills, whichever account the window is connected to: the copies, or where these go elsewhere, the reading. */
export function billingOf({
  strategy,
  source,
  destination,
}: Transfer): Pick<BillableOperationRequest, 'operation' | 'region' | 'involvesOtherAccount'> {
  const { accounts } = savedAccountsStore.getState();
  // An account with an endpoint of its own is elsewhere, and so is one that is no longer saved.
  const isAtAws = ({ accountId }: CrossProfileLocation) =>
    accounts.some(({ id, endpointUrl }) => id === accountId && !endpointUrl);
  if (isAtAws(source) && !isAtAws(destination))
    return { operation: 's3-download', region: source.region, involvesOtherAccount: true };
  // Also reached when neither side is at AWS; the flag for the other account is then left out.
  return {
    operation: strategy === 'managed' ? 's3-batch-job' : 's3-copy',
    region: destination.region,
    ...(isAtAws(destination) && { involvesOtherAccount: true }),
  };
}

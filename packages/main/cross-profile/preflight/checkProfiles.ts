/*
 * Signs in with both profiles at once, and records who they are and whether each sign-in worked.
 * When both succeed, it also finds out whether they reach the same storage, since equal bucket
 * names mean the same bucket only there. The answer is returned for the later steps; undefined
 * means that there is no pair of identities to go on with.
 */
import type { AccountIdentity } from '@corvane/bridge/connections/savedCredentials.ts';
import type { CrossProfileLocation } from '@corvane/bridge/cross-profile/transferJob.ts';
import type { AccountClients } from '../../connections/index.ts';
import { messageOf } from '../../errors/messageOf.ts';
import { findOverlap, samePlace } from '../request/overlap.ts';
import type { RequiredTransfer } from '../request/requiredTransfer.ts';
import { isSameStorage } from '../storageOf.ts';
import type { Findings } from './findings.ts';

/** Who the two profiles are. */
export interface Profiles {
  source: AccountIdentity;
  destination: AccountIdentity;
  isOneStorage: boolean;
}

/** Signs in as both. Nothing when one of them cannot. */
export async function checkProfiles(
  accounts: AccountClients,
  transfer: RequiredTransfer,
  { result, stages, add }: Findings,
): Promise<Profiles | undefined> {
  const { source, destination } = transfer;
  const ask = (stage: string, { accountId, region }: CrossProfileLocation) =>
    stages.run(stage, () => accounts.getAccountIdentity(accountId, region, { abortSignal: stages.signal }));
  // Settling both, instead of stopping at the first rejection, lets one preflight report two bad
  // sign-ins together.
  const [from, to] = await Promise.allSettled([
    ask('Source profile authentication', source),
    ask('Destination profile authentication', destination),
  ]);
  if (from.status === 'fulfilled') result.sourceIdentity = from.value;
  if (to.status === 'fulfilled') result.destinationIdentity = to.value;
  let profiles: Profiles | undefined;
  if (result.sourceIdentity && result.destinationIdentity) {
    const isOneStorage = await isSameStorage(accounts, source.accountId, destination.accountId);
    profiles = { source: result.sourceIdentity, destination: result.destinationIdentity, isOneStorage };
    const overlap = isOneStorage && findOverlap(transfer);
    // Added before the two sign-in checks, so an overlap stands ahead of them in the list.
    if (overlap) add('same-resource', 'fail', describeOverlap(overlap, profiles));
  }
  add('source-auth', ...describeSignIn(from));
  add('destination-auth', ...describeSignIn(to));
  return profiles;
}

function describeOverlap(overlap: string, { source, destination }: Profiles): string {
  // The first operand keeps two profiles without an account number from passing as one account, as
  // undefined would equal undefined.
  const isOneAccount = source.awsAccountId && source.awsAccountId === destination.awsAccountId;
  if (overlap !== samePlace || !isOneAccount) return overlap;
  return 'The selected profiles resolve to the same AWS account, bucket, and prefix.';
}

function describeSignIn(answer: PromiseSettledResult<AccountIdentity>): ['pass' | 'fail', string] {
  if (answer.status === 'rejected') return ['fail', messageOf(answer.reason)];
  // An identity without an ARN still counts as signed in.
  return ['pass', answer.value.arn ?? 'Authenticated (S3-compatible endpoint)'];
}

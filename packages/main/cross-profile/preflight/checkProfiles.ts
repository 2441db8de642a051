import type { PreflightIdentity } from '@corvane/bridge/cross-profile/preflight.ts';
import type { CrossProfileLocation } from '@corvane/bridge/cross-profile/transferJob.ts';
import type { AccountClients } from '../../connections/index.ts';
import { messageOf } from '../../messageOf.ts';
import { storageOf } from '../storageOf.ts';
import type { Findings } from './findings.ts';
import { findOverlap, samePlace } from './overlap.ts';
import type { RequiredTransfer } from './transferRules.ts';

/** Who the two profiles are. */
export interface Profiles {
  source: PreflightIdentity;
  destination: PreflightIdentity;
  isOneStorage: boolean;
}

/** Signs in as both. Nothing when one of them cannot. */
export async function checkProfiles(
  accounts: AccountClients,
  transfer: RequiredTransfer,
  { result, stages, add }: Findings,
): Promise<Profiles | undefined> {
  const ask = (stage: string, location: CrossProfileLocation) =>
    stages.run(stage, async () => ({
      storage: await storageOf(accounts, location),
      identity: await accounts.getAccountIdentity(location.accountId, location.region, {
        abortSignal: stages.signal,
      }),
    }));
  const [source, destination] = await Promise.allSettled([
    ask('Source profile authentication', transfer.source),
    ask('Destination profile authentication', transfer.destination),
  ]);
  let profiles: Profiles | undefined;
  if (source.status === 'fulfilled' && destination.status === 'fulfilled') {
    const isOneStorage = source.value.storage === destination.value.storage;
    profiles = { source: source.value.identity, destination: destination.value.identity, isOneStorage };
    const overlap = isOneStorage && findOverlap(transfer);
    if (overlap) add('same-resource', 'fail', describeOverlap(overlap, profiles));
  }
  if (source.status === 'fulfilled') result.sourceIdentity = source.value.identity;
  if (destination.status === 'fulfilled') result.destinationIdentity = destination.value.identity;
  add('source-auth', ...describeSignIn(source));
  add('destination-auth', ...describeSignIn(destination));
  return profiles;
}

function describeOverlap(overlap: string, { source, destination }: Profiles): string {
  const isOneAccount = source.awsAccountId && source.awsAccountId === destination.awsAccountId;
  if (overlap !== samePlace || !isOneAccount) return overlap;
  return 'The selected profiles resolve to the same AWS account, bucket, and prefix.';
}

function describeSignIn(
  answer: PromiseSettledResult<{ identity: PreflightIdentity }>,
): ['pass' | 'fail', string] {
  if (answer.status === 'rejected') return ['fail', messageOf(answer.reason)];
  return ['pass', answer.value.identity.arn ?? 'Authenticated (S3-compatible endpoint)'];
}

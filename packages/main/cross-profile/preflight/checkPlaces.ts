import type { S3Client } from '@aws-sdk/client-s3';
import { generalWarnings } from '@corvane/bridge/cross-profile/preflight.ts';
import type { RequiredTransfer } from '../request/requiredTransfer.ts';
import { checkBuckets } from './checkBuckets.ts';
import type { Profiles } from './checkProfiles.ts';
import { checkSource } from './checkSource.ts';
import { checkVersioning } from './checkVersioning.ts';
import { chooseRoute } from './chooseRoute.ts';
import { clientFor } from './clientFor.ts';
import type { Findings } from './findings.ts';
import { reviewDestination } from './reviewDestination.ts';

/** Looks into both buckets, and finds the way from one to the other. */
export async function checkPlaces(
  clients: { source: S3Client; destination: S3Client },
  transfer: RequiredTransfer,
  profiles: Profiles,
  findings: Findings,
  isReviewed: boolean,
): Promise<void> {
  const { result, stages, add } = findings;
  const { isOneStorage } = profiles;
  const hasDestination = await checkBuckets(clients, transfer, profiles, findings);
  const { sourceOwner, destinationOwner } = result;

  const source = clientFor(clients.source, stages.signal, sourceOwner);
  const sample = await checkSource(source, transfer, isOneStorage, findings);

  const fetching = clientFor(clients.destination, stages.signal, sourceOwner);
  const ways = { client: fetching, sample, isOneStorage };
  const { route, check } = await chooseRoute(transfer, ways, stages);
  if (check) add('direct-copy', check.status, check.detail);
  result.recommendedStrategy = route;
  result.warnings.push(...warningsOf(route, profiles));
  if (profiles.source.awsAccountId && !sourceOwner) result.warnings.push(shared('source'));
  if (profiles.destination.awsAccountId && hasDestination && !destinationOwner)
    result.warnings.push(shared('destination'));

  const destination = clientFor(clients.destination, stages.signal, destinationOwner);
  await checkVersioning({ source, destination }, transfer, hasDestination, findings);
  const { operation, options } = transfer;
  const replaces =
    options.conflictPolicy === 'overwrite' &&
    options.versionMode === 'current' &&
    operation !== 'migrate-bucket' &&
    route !== 'managed';
  if (!replaces || !hasDestination || isReviewed) return;
  const review = await reviewDestination(destination, transfer, stages);
  add('destination-review', review.check.status, review.check.detail);
  result.reviewedDestination = review.reviewedDestination;
}

const shared = (side: string) => `The ${side} bucket belongs to another AWS account.`;

function warningsOf(route: string, { source, destination }: Profiles): string[] {
  const [from, to] = [source.awsAccountId, destination.awsAccountId];
  const warnings: string[] = [];
  if (route === 'relay') warnings.push(generalWarnings.relay);
  if (from && to && from !== to) warnings.push(generalWarnings.otherAccount);
  if (!to) warnings.push(generalWarnings.withoutConditions);
  return warnings;
}

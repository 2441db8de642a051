/*
 * Narrows a requested transfer down to a way of carrying it out, and writes what it learns on that
 * way into the shared findings. The buckets come first, because the clients made afterwards carry
 * the owners read from the result. A destination prefix may then be turned into a folder, and the
 * later steps work with that adjusted transfer, not with the request. The sample object found at
 * the source decides the route, and the route decides which warnings are given and whether the
 * destination is reviewed.
 */
import type { S3Client } from '@aws-sdk/client-s3';
import { generalWarnings } from '@corvane/bridge/cross-profile/preflight.ts';
import { plainDestinationKey } from '../destinationKey.ts';
import { findOverlap } from '../request/overlap.ts';
import type { RequiredTransfer } from '../request/requiredTransfer.ts';
import { checkBuckets } from './checkBuckets.ts';
import type { Profiles } from './checkProfiles.ts';
import { checkSource } from './checkSource.ts';
import { checkVersioning } from './checkVersioning.ts';
import { chooseRoute } from './chooseRoute.ts';
import { clientFor } from './clientFor.ts';
import { findFolder } from './findFolder.ts';
import type { Findings } from './findings.ts';
import { reviewDestination } from './reviewDestination.ts';

/** Looks into both buckets, and finds the way from one to the other. */
export async function checkPlaces(
  clients: { source: S3Client; destination: S3Client },
  requested: RequiredTransfer,
  profiles: Profiles,
  findings: Findings,
  isReviewed: boolean,
): Promise<void> {
  const { result, stages, add } = findings;
  const { isOneStorage } = profiles;
  const hasDestination = await checkBuckets(clients, requested, profiles, findings);
  // These are copies of the values at this moment, so whatever sets the owners has to have run
  // before this line.
  const { sourceOwner, destinationOwner } = result;
  const destination = clientFor(clients.destination, stages.signal, destinationOwner);
  // The folder has to be settled before the source is checked, as the repetition check, the first
  // key and the review all build on the prefix.
  const transfer =
    hasDestination && !isReviewed
      ? await intoFolder(destination, requested, isOneStorage, findings)
      : requested;

  const source = clientFor(clients.source, stages.signal, sourceOwner);
  const sample = await checkSource(source, transfer, isOneStorage, findings);
  if (sample && transfer.strategy !== 'managed' && transfer.operation !== 'migrate-bucket')
    result.firstKey = plainDestinationKey(transfer, sample.key);

  // The destination's credentials go with the source's owner here, because this client asks for
  // the source bucket. With the destination's owner, S3 would refuse it whenever the two buckets
  // belong to different accounts.
  const fetching = clientFor(clients.destination, stages.signal, sourceOwner);
  const isAtAws = profiles.destination.awsAccountId !== undefined;
  const ways = { client: fetching, sample, isOneStorage, isAtAws };
  const { route, check } = await chooseRoute(transfer, ways, stages);
  // Passing undefined lets add fall back to its own label, which speaks of AWS; elsewhere a
  // neutral one replaces it.
  if (check) add('direct-copy', check.status, check.detail, isAtAws ? undefined : 'Direct copy path');
  result.recommendedStrategy = route;
  result.warnings.push(...warningsOf(route, profiles));
  // An AWS profile without a known bucket owner means that the bucket is somebody else's. For the
  // destination the bucket must also exist, since a missing one has no owner either.
  if (profiles.source.awsAccountId && !sourceOwner) result.warnings.push(shared('source'));
  if (profiles.destination.awsAccountId && hasDestination && !destinationOwner)
    result.warnings.push(shared('destination'));

  await checkVersioning({ source, destination }, transfer, hasDestination, findings);
  const { operation, options } = transfer;
  const replaces =
    options.conflictPolicy === 'overwrite' &&
    options.versionMode === 'current' &&
    operation !== 'migrate-bucket' &&
    route !== 'managed';
  // The review comes last because it depends on the chosen route.
  if (!replaces || !hasDestination || isReviewed) return;
  const review = await reviewDestination(destination, transfer, stages);
  add('destination-review', review.check.status, review.check.detail);
  result.reviewedDestination = review.reviewedDestination;
}

/** Whoever names a folder without its "/" means the folder, where there is one. */
async function intoFolder(
  client: S3Client,
  transfer: RequiredTransfer,
  isOneStorage: boolean,
  { result, stages, add }: Findings,
): Promise<RequiredTransfer> {
  const prefix = await stages.run('Destination folder', () => findFolder(client, transfer));
  if (!prefix) return transfer;
  const inFolder = { ...transfer, destination: { ...transfer.destination, prefix } };
  // Asked again because the folder can create an overlap that the typed prefix did not have: from
  // "a/" to "a" in one bucket passes, but once "a" becomes "a/" both are the same place.
  const overlap = isOneStorage && findOverlap(inFolder);
  if (overlap) add('same-resource', 'fail', overlap);
  result.destinationPrefix = prefix;
  return inFolder;
}

const shared = (side: string) => `The ${side} bucket belongs to another AWS account.`;

function warningsOf(route: string, { source, destination }: Profiles): string[] {
  const [from, to] = [source.awsAccountId, destination.awsAccountId];
  const warnings: string[] = [];
  if (route === 'relay') warnings.push(generalWarnings.relay);
  // Both account numbers must be known, so a server that reports none never counts as another
  // account.
  if (from && to && from !== to) warnings.push(generalWarnings.otherAccount);
  if (!to) warnings.push(generalWarnings.withoutConditions);
  return warnings;
}

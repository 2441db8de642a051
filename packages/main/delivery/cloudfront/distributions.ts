/*
 * Reads, creates, changes and deletes distributions, and turns the client's answers into the
 * shapes that the bridge declares. IDs and configurations arrive as unknown values and are checked
 * before anything is sent. Each write is handed over together with a lookup that tells from
 * CloudFront's present state whether the change was made, for when the answer got lost. Updates
 * and deletions name the ETag they are based on, and one that no longer fits becomes a single
 * `PreconditionFailed` error.
 */
import { isDeepStrictEqual } from 'node:util';
import type {
  CloudFront,
  Distribution,
  DistributionConfig,
  DistributionSummary,
} from '@aws-sdk/client-cloudfront';
import type { ListedDistribution, ReadDistribution } from '@corvane/bridge/delivery/distributions.ts';
import { hasCode, isMissing, isPreconditionFailedError } from '../../errors/awsErrors.ts';
import { codedError } from '../../errors/codedError.ts';
import { isFilled, requireInput } from '../../requests/inputs.ts';
import { isRecord } from '../../requests/isRecord.ts';
import { sendOrFind } from '../../s3/settings/sendOrFind.ts';
import { readDistributionConfig } from './distributionConfig.ts';
import { listDistributions } from './listDistributions.ts';
import { newDistribution } from './newDistribution.ts';
import { sendOrLook } from './sendOrLook.ts';

export function toListed({
  Id,
  ARN,
  DomainName,
  Status,
  Enabled,
  Comment,
}: DistributionSummary): ListedDistribution {
  return { Id: Id!, ARN: ARN!, DomainName: DomainName!, Status, Enabled: !!Enabled, Comment: Comment ?? '' };
}

export async function getDistribution(cloudFront: CloudFront, id: unknown): Promise<ReadDistribution> {
  requireDistributionId(id);
  return toRead(await cloudFront.getDistribution({ Id: id }));
}

export async function createDistribution(cloudFront: CloudFront, config: unknown): Promise<ReadDistribution> {
  // Unknown names are refused first, then the values are checked and the aliases tidied. The
  // result is both what is sent and what `findCreated` looks for.
  const wanted = newDistribution(await readDistributionConfig(config));
  return await sendOrLook(
    async () => toRead(await cloudFront.createDistribution({ DistributionConfig: wanted })),
    () => findCreated(cloudFront, wanted),
  );
}

/** Only the whole configuration tells which request has made a distribution. */
async function findCreated(
  cloudFront: CloudFront,
  { CallerReference, Origins }: DistributionConfig,
): Promise<ReadDistribution | undefined> {
  // Summaries have no CallerReference, so the first origin's host name narrows down which
  // distributions are read in full. If 2 of 40 have that origin, at most 2 are read.
  const origin = Origins?.Items?.[0]?.DomainName;
  const alike = (await listDistributions(cloudFront)).filter((each) =>
    each.Origins?.Items?.some(({ DomainName }) => DomainName === origin),
  );
  for (const { Id } of alike) {
    const found = await getDistribution(cloudFront, Id);
    if (found.distribution.DistributionConfig.CallerReference === CallerReference) return found;
  }
  return undefined;
}

interface Change {
  id: unknown;
  config: unknown;
  eTag: unknown;
}

export async function updateDistribution(cloudFront: CloudFront, change: Change): Promise<ReadDistribution> {
  const { id, eTag } = change;
  requireDistributionId(id);
  const config = await readDistributionConfig(change.config);
  // Without an ETag the update could not tell whether it overwrites a newer configuration.
  requireInput(isFilled(eTag), 'ETag not found');
  try {
    // Awaited here, as a rejection would otherwise pass by the `catch`.
    return await sendOrLook(
      async () =>
        toRead(await cloudFront.updateDistribution({ Id: id, DistributionConfig: config, IfMatch: eTag })),
      async () => {
        const found = await getDistribution(cloudFront, id);
        const isMade = isDeepStrictEqual(essenceOf(found.distribution.DistributionConfig), essenceOf(config));
        // Both conditions are needed: a new ETag alone may come from someone else's change, and an
        // equal configuration with the old ETag was there before this request.
        return found.eTag !== eTag && isMade ? found : undefined;
      },
    );
  } catch (error) {
    throw explained(error);
  }
}

export async function deleteDistribution(
  cloudFront: CloudFront,
  { id, eTag }: { id: unknown; eTag: unknown },
): Promise<void> {
  requireDistributionId(id);
  // Read anew, because whether it is enabled may have changed since the caller's copy.
  const found = await getDistribution(cloudFront, id);
  requireInput(
    !found.distribution.DistributionConfig.Enabled,
    'Distribution must be disabled before it can be deleted. Please disable it first and wait for the change to propagate.',
    'DistributionNotDisabled',
  );
  // Only an error that says the distribution is missing counts as gone; after any other failure
  // the answer is no.
  const isGone = () =>
    cloudFront.getDistribution({ Id: id }).then(
      () => false,
      (error) => isMissing(error),
    );
  try {
    await sendOrFind(
      () => cloudFront.deleteDistribution({ Id: id, IfMatch: found.eTag || String(eTag) }),
      isGone,
    );
  } catch (error) {
    throw explained(error);
  }
}

/**
 * As an assertion, it also lets callers use the unknown value as a string afterwards.
 */
export function requireDistributionId(id: unknown): asserts id is string {
  requireInput(typeof id === 'string' && /^[a-z\d]{4,32}$/i.test(id), 'A valid distribution ID is required');
}

function toRead({
  Distribution: found,
  ETag,
}: {
  Distribution?: Distribution | undefined;
  ETag?: string | undefined;
}): ReadDistribution {
  // Reading, creating and updating answer with the same two members, so one conversion serves all
  // three.
  const { Id, ARN, DomainName, Status, DistributionConfig } = found!;
  return {
    distribution: {
      Id: Id!,
      ARN: ARN!,
      DomainName: DomainName!,
      Status,
      DistributionConfig: { ...DistributionConfig },
    },
    eTag: ETag ?? '',
  };
}

/**
 * Returns the error for the caller to throw. Two codes are told as one; all other errors stay as
 * they are.
 */
function explained(error: unknown): unknown {
  if (!isPreconditionFailedError(error) && !hasCode(error, 'InvalidIfMatchVersion')) return error;
  return codedError('PreconditionFailed', 'Distribution was modified. Please refresh and try again.');
}

/** A part of a configuration without what says nothing: CloudFront adds empty parts, and orders names anew. */
function essenceOf(part: unknown): unknown {
  // Lists of text are sorted, so `['HEAD', 'GET']` equals `['GET', 'HEAD']`. Lists with other
  // items keep their order, so cache behaviors in another order count as a difference.
  if (Array.isArray(part))
    return part.every((item) => typeof item === 'string') ? part.toSorted() : part.map(essenceOf);
  if (!isRecord(part)) return part;
  // Inner parts are reduced first, so emptiness moves outwards: in `{ Aliases: { Quantity: 0,
  // Items: [] } }` both inner members go, then `Aliases` itself, which leaves `{}`.
  const members = Object.entries(part).map(([name, value]) => [name, essenceOf(value)] as const);
  return Object.fromEntries(members.filter(([, value]) => !saysNothing(value)));
}

/**
 * False, 0 and empty text count as nothing too, so `Enabled: false` equals a missing `Enabled`.
 */
function saysNothing(value: unknown): boolean {
  return !value || (typeof value === 'object' && !Object.keys(value).length);
}

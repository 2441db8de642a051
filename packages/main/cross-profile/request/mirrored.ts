/*
 * Compares a transfer with the known mirrors and tells whether one would delete what arrives.
 * checkMirrors serves a transfer before it begins: it looks for a mirror key by key or by folder,
 * then throws for a move and answers a warning for a copy. refuseMirroredJob serves a job that
 * goes on, and only looks at its places as a whole. Both describe the way from source to
 * destination through journeyOf.
 */
import type { CrossProfileTransferJob } from '@corvane/bridge/cross-profile/transferJob.ts';
import type { AccountClients } from '../../connections/index.ts';
import { listPage } from '../../s3/listing/listPage.ts';
import {
  describeLoss,
  findMirror,
  findMirrorOfPart,
  type Journey,
  type KnowsMirrors,
  type Mirror,
  mirrored,
  refuseMirrored,
} from '../../s3/places/mirrors.ts';
import { plainDestinationKey } from '../destinationKey.ts';
import { placeAt } from '../placesOf.ts';
import { removesOriginals } from '../transferRun.ts';
import type { RequiredTransfer } from './requiredTransfer.ts';

/**
 * Just the fields that both a RequiredTransfer and a job have, so that journeyOf takes either.
 */
type Job = Pick<CrossProfileTransferJob, 'operation' | 'source' | 'destination' | 'options'>;

/**
 * Fails where a mirror would delete what a transfer moves, or a part of it. Answers what the user has to know where it only deletes
 * copies.
 */
export async function checkMirrors(
  accounts: AccountClients,
  mirrors: KnowsMirrors,
  transfer: RequiredTransfer,
): Promise<string | undefined> {
  const mirror = await findMirrorOfTransfer(accounts, mirrors.listMirrors(), transfer);
  if (!mirror) return undefined;
  // A move would leave no original to fall back on, so it fails here; a copy goes on to the
  // warning.
  if (removesOriginals(transfer)) throw mirrored(mirror);
  return describeLoss(mirror, false);
}

/**
 * Chosen keys are compared one by one, each as a journey from its own key to its own destination
 * key, and the first match is enough. A folder has no such list, so findMirrorOfPart gets a
 * callback that tells whether the source holds anything below a prefix.
 */
async function findMirrorOfTransfer(
  accounts: AccountClients,
  all: readonly Mirror[],
  transfer: RequiredTransfer,
): Promise<Mirror | undefined> {
  const journey = journeyOf(accounts, transfer);
  const { from, to } = journey;
  const mirrors = all.filter(({ destination }) => destination.bucketName === to.bucketName);
  for (const key of transfer.keys ?? []) {
    const arrival = { ...to, prefix: plainDestinationKey(transfer, key) };
    const mirror = findMirror(mirrors, { ...journey, from: { ...from, prefix: key }, to: arrival });
    if (mirror) return mirror;
  }
  // An empty list of keys ends here too; only a transfer without a list counts as a folder.
  if (transfer.keys) return undefined;
  return await findMirrorOfPart(mirrors, journey, async (Prefix) => {
    const { accountId, region, bucket } = transfer.source;
    const client = await accounts.createS3ClientForAccount(accountId, region);
    // One object proves that the prefix is not empty, so no more are listed. The client belongs to
    // this one question and is destroyed even when the listing fails.
    const page = listPage(client, { Bucket: bucket, Prefix, MaxKeys: 1 });
    const { Contents = [] } = await page.finally(() => client.destroy());
    return Contents.length > 0;
  });
}

/** Fails where a transfer that goes on would move objects to a place in which a mirror deletes them by now. */
export function refuseMirroredJob(accounts: AccountClients, mirrors: KnowsMirrors, job: Job): void {
  // Copies pass without a look, since their originals stay.
  if (removesOriginals(job)) refuseMirrored(mirrors, journeyOf(accounts, job));
}

function journeyOf(accounts: AccountClients, job: Job): Journey {
  const [from, to] = [placeAt(accounts, job.source), placeAt(accounts, job.destination)];
  return { from, to, isMove: removesOriginals(job) };
}

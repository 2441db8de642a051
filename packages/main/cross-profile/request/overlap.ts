import type { S3Client } from '@aws-sdk/client-s3';
import type { AccountClients } from '../../connections/index.ts';
import { codedError } from '../../errors/codedError.ts';
import { listPage } from '../../s3/listing/listPage.ts';
import { destinationKey } from '../destinationKey.ts';
import { isSameStorage } from '../storageOf.ts';
import type { RequiredTransfer } from './requiredTransfer.ts';

export const samePlace = 'Source and destination are identical.';

/** Why a transfer within one storage would run into its own output, or nothing when it does not. */
export function findOverlap(transfer: RequiredTransfer): string | undefined {
  const { source, destination, keys } = transfer;
  if (source.bucket !== destination.bucket) return undefined;
  if (destination.objectKey !== undefined) {
    return keys?.[0] === destination.objectKey
      ? 'Source and destination object keys are identical.'
      : undefined;
  }
  const [from, to] = [source.prefix ?? '', destination.prefix ?? ''];
  if (from === to) return samePlace;
  if (!keys && to.startsWith(from)) {
    return 'The destination prefix cannot be inside the source prefix; that would make a recursive transfer consume its own output.';
  }
  const places = new Set(keys?.map((key) => destinationKey({ ...transfer, id: '' }, key)));
  const replaced = keys?.find((key) => places.has(key));
  return replaced && `The transfer would write to ${replaced}, which is one of the selected objects.`;
}

/** Fails where two accounts reach the same storage and a transfer would run into its own output there. */
export async function refuseOverlap(accounts: AccountClients, transfer: RequiredTransfer): Promise<void> {
  const overlap = findOverlap(transfer);
  const { source, destination } = transfer;
  if (overlap && (await isSameStorage(accounts, source.accountId, destination.accountId)))
    throw codedError('InvalidParameter', overlap);
}

/**
 * The same for a folder that moves up, as far as only its objects tell: from "a/b/" to "a/", "a/b/b/x" becomes "a/b/x", which
 * would be transferred again.
 */
export async function findRepetition(
  client: S3Client,
  { source, destination, keys }: RequiredTransfer,
): Promise<string | undefined> {
  const [from, to] = [source.prefix ?? '', destination.prefix ?? ''];
  if (keys || source.bucket !== destination.bucket || from === to || !from.startsWith(to)) return undefined;
  const prefix = from + from.slice(to.length);
  const { Contents = [] } = await listPage(client, { Bucket: source.bucket, Prefix: prefix, MaxKeys: 1 });
  if (Contents.length === 0) return undefined;
  return `Objects below ${prefix} would arrive inside the source prefix and be transferred again.`;
}

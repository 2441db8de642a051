/*
 * Checks a request for a link, signs the address of the object, and has the link noted in the
 * share registry. The checks come first, so that a bad request reaches neither the client nor the
 * registry. The signed address is then rewritten for browsers, and the reply carries it together
 * with the record of the share, if one was made.
 */
import { GetObjectCommand } from '@aws-sdk/client-s3';
import { getSignedUrl } from '@aws-sdk/s3-request-presigner';
import type { ShareRecord } from '@corvane/bridge/delivery/shares.ts';
import type { CodedFailure } from '@corvane/bridge/failure.ts';
import type { ObjectAddress, PresignedUrlReply } from '@corvane/bridge/objects/browsing.ts';
import type { S3ClientManager, SignIn } from '../../connections/index.ts';
import { buildShareRecord, type ShareRegistry } from '../../delivery/index.ts';
import { failureOf, refuse } from '../../requests/answer.ts';
import { isFilled, isKey } from '../../requests/inputs.ts';
import { addressForBrowsers } from './addressForBrowsers.ts';

/** S3's own limit: 7 days. */
const longestLife = 604_800;

interface ShareRequest extends ObjectAddress {
  expiresInSeconds: number;
  label?: string | undefined;
}

export interface SharingOptions {
  shares: Pick<ShareRegistry, 'add'>;
  identity: Pick<SignIn['identity'], 'accountIdentifiers'>;
}

/** Makes a link with which anybody can read one object for some time, and remembers that there is one. */
export async function generatePresignedUrl(
  clients: Pick<S3ClientManager, 'findRegionOf' | 'getClient'>,
  request: ShareRequest,
  options: SharingOptions,
): Promise<PresignedUrlReply> {
  const refused = refusalOf(request);
  if (refused) return refused;
  const { key, expiresInSeconds } = request;
  const bucketName = request.bucketName.trim();
  // Only the first identifier counts. Without one the link is still made, but no share is recorded
  // or returned.
  const [accountIdentifier] = options.identity.accountIdentifiers();
  try {
    const client = clients.getClient();
    // No answer will correct a link that is signed for the wrong Region: the client must know the right one by now.
    await clients.findRegionOf(bucketName);
    // Rounds up to whole seconds, so 90.5 becomes 91. This cannot pass the limit, which is itself
    // a whole number and was checked before.
    const url = await getSignedUrl(client, new GetObjectCommand({ Bucket: bucketName, Key: key }), {
      expiresIn: Math.ceil(expiresInSeconds),
    });
    // The trimmed bucket name comes after the spread and so replaces the one that was typed.
    const share = accountIdentifier
      ? remember({ ...request, bucketName, accountIdentifier }, options.shares)
      : undefined;
    return { success: true, url: addressForBrowsers(url), ...(share && { share }) };
  } catch (error) {
    return failureOf(error, 'Unknown error generating presigned URL.');
  }
}

function refusalOf({ bucketName, key, expiresInSeconds }: ShareRequest): CodedFailure | undefined {
  if (!isFilled(bucketName)) return refuse('Bucket name is required.', 'InvalidParameter_BucketName');
  if (!isKey(key)) return refuse('Object key is required.', 'InvalidParameter_Key');
  // Only a key that is nothing but dots is refused. Within a longer key they can stay:
  // addressForBrowsers turns /a/../b into /a/..%2Fb.
  if (key === '.' || key === '..') {
    return refuse(`Browsers cannot open a link to an object named "${key}".`, 'InvalidParameter_Key');
  }
  const refuseLife = (error: string) => refuse(error, 'InvalidParameter_ExpiresInSeconds');
  // Written as "not above 0" because NaN fails every comparison: NaN <= 0 would be false and let
  // it through.
  if (typeof expiresInSeconds !== 'number' || !(expiresInSeconds > 0)) {
    return refuseLife('Expiration time must be a positive number of seconds.');
  }
  if (expiresInSeconds > longestLife) {
    return refuseLife(`Expiration time cannot exceed ${longestLife} seconds (7 days).`);
  }
  return undefined;
}

function remember(
  share: ShareRequest & Pick<ShareRecord, 'accountIdentifier'>,
  shares: SharingOptions['shares'],
): ShareRecord {
  // The record is returned even if the registry could not take it. The link works by then, so a
  // failure to note it is only logged.
  const record = buildShareRecord(share);
  try {
    shares.add(record);
  } catch (error) {
    console.error('[IPC generatePresignedUrl] The share could not be remembered:', error);
  }
  return record;
}

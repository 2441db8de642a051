/*
 * Reviews a folder move before anything is moved: it checks the input, asks the bucket three
 * things at once and puts the replies together into a plan without an id. Both prefixes are
 * normalized first, so the count and the plan speak of the same folder. The tally of the count
 * feeds the request estimate, and the warnings also draw on the bucket's protection.
 */
import type { S3Client } from '@aws-sdk/client-s3';
import type { PrefixMovePlan, PrefixMovePlanRequest } from '@corvane/bridge/objects/folderMovePlan.ts';
import { requireInput } from '../../../requests/inputs.ts';
import { allowsAcls } from '../../../s3/access-rights/accessRights.ts';
import { normalizeMovePrefixes } from '../prefixes.ts';
import { countFolder } from './countFolder.ts';
import { estimateMoveRequests } from './estimateMoveRequests.ts';
import { moveWarnings } from './moveWarnings.ts';
import { readProtection } from './readProtection.ts';

/** Finds out what a move would do. `client` is asked anew before each request; `onPage` hears how much was counted. */
export async function planFolderMove(
  client: () => S3Client,
  request: PrefixMovePlanRequest,
  onPage: (counted: { scannedObjects: number; scannedBytes: number }) => void,
): Promise<Omit<PrefixMovePlan, 'id'>> {
  const bucketName = String(request.bucketName ?? '').trim();
  // An absent name has become an empty string and is refused here, as are "a b" and "a/b".
  requireInput(/^[^\s/\\]+$/.test(bucketName), 'A valid bucket name is required.', 'InvalidInput');
  const { source, destination } = normalizeMovePrefixes(request.sourcePrefix, request.destinationPrefix);

  const move = { bucketName, source, destination, most: scanCapOf(request.scanCap) };
  // The three run side by side, and a rejection of one fails the whole plan.
  const [usesAcls, protection, counted] = await Promise.all([
    allowsAcls(client(), bucketName),
    readProtection(client, bucketName),
    countFolder(client, move, ({ objects, bytes }) =>
      onPage({ scannedObjects: objects, scannedBytes: bytes }),
    ),
  ]);

  const { versioning } = protection;
  const { tally, pages, exact } = counted;
  const { objects, bytes, storageClasses, largeObjects, copyParts, sample } = tally;
  return {
    bucketName,
    sourcePrefix: source,
    destinationPrefix: destination,
    objectCount: objects,
    totalBytes: bytes,
    exact,
    storageClasses,
    largeObjects,
    versioning,
    requests: estimateMoveRequests({ objects, largeObjects, copyParts, pages, usesAcls, versioning }),
    warnings: moveWarnings({ ...protection, ...counted, source }),
    sample,
  };
}

/** How many objects are counted: 100,000 unless given, and 1 to 1,000,000. */
function scanCapOf(scanCap: unknown): number {
  // Absent, zero and unreadable caps fall to 100,000 through `||`. The rest is floored and
  // clamped: 2.5 gives 2, -5 gives 1 and 5,000,000 gives 1,000,000.
  return Math.min(1_000_000, Math.max(1, Math.floor(Number(scanCap) || 100_000)));
}

import type { S3Client } from '@aws-sdk/client-s3';
import type { PrefixMovePlan, PrefixMovePlanRequest } from '@corvane/bridge/objects/folderMovePlan.ts';
import { requireInput } from '../../../inputs.ts';
import { allowsAcls } from '../../access-rights/accessRights.ts';
import { normalizeMovePrefixes } from '../prefixes.ts';
import { estimateMoveRequests } from './estimateMoveRequests.ts';
import { FolderTally } from './folderTally.ts';
import { listObjectsOf } from './listObjectsOf.ts';
import { moveWarnings } from './moveWarnings.ts';
import { readProtection } from './readProtection.ts';

/** How many keys of the destination are held in memory, and a page more. */
const mostTaken = 10_000;

/** Finds out what a move would do. `client` is asked anew before each request; `onPage` hears how much was counted. */
export async function planFolderMove(
  client: () => S3Client,
  request: PrefixMovePlanRequest,
  onPage: (counted: { scannedObjects: number; scannedBytes: number }) => void,
): Promise<Omit<PrefixMovePlan, 'id'>> {
  const bucketName = String(request.bucketName ?? '').trim();
  requireInput(/^[^\s/\\]+$/.test(bucketName), 'A valid bucket name is required.', 'InvalidInput');
  const { source, destination } = normalizeMovePrefixes(request.sourcePrefix, request.destinationPrefix);

  const tally = new FolderTally();
  const taken = new Set<string>();
  const countFolder = async () => {
    const there = await listObjectsOf(
      client,
      { bucketName, prefix: destination, most: mostTaken },
      (objects) => {
        for (const { key } of objects) taken.add(key);
      },
    );
    const here = await listObjectsOf(
      client,
      { bucketName, prefix: source, most: scanCapOf(request.scanCap) },
      (objects) => {
        for (const object of objects) tally.add(object, { source, destination, taken });
        onPage({ scannedObjects: tally.objects, scannedBytes: tally.bytes });
      },
    );
    return { pages: there.pages + here.pages, exact: here.isWhole, areConflictsExact: there.isWhole };
  };
  const [usesAcls, protection, { pages, exact, areConflictsExact }] = await Promise.all([
    allowsAcls(client(), bucketName),
    readProtection(client, bucketName),
    countFolder(),
  ]);

  const { versioning } = protection;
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
    warnings: moveWarnings({ ...protection, source, tally, exact, areConflictsExact }),
    sample,
  };
}

/** How many objects are counted: 100,000 unless given, and 1 to 1,000,000. */
function scanCapOf(scanCap: unknown): number {
  return Math.min(1_000_000, Math.max(1, Math.floor(Number(scanCap) || 100_000)));
}

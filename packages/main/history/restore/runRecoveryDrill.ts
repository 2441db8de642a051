/*
 * Tries a sample of the versions that a plan would copy back, a few at a time, and reports which
 * of them cannot be used. A version that fails is collected with its error, so the others are
 * still looked at. The restore and delete counts describe the whole plan, not the sample.
 */
import type { S3Client } from '@aws-sdk/client-s3';
import type { RecoveryDrill } from '@corvane/bridge/history/restore.ts';
import { codedError } from '../../errors/codedError.ts';
import { changeEach } from '../../requests/changeEach.ts';
import { headObject } from '../../s3/findObject.ts';
import { isObjectArchived } from '../../s3/restoreHeader.ts';
import { firstByName } from './firstByName.ts';
import type { FullPlan } from './planRestore.ts';

/** How many versions are looked at together. */
const lanes = 4;

/** Looks whether the first versions that a plan needs are there and can be copied. Writes nothing. */
export async function runRecoveryDrill(
  client: () => S3Client,
  { bucketName, toRestore, toDelete, versioningStatus }: FullPlan,
  sampleSize: number,
): Promise<RecoveryDrill> {
  const sample = await firstByName(toRestore, sampleSize);
  const otherwise = 'Historical version is not retrievable';
  const { failed } = await changeEach(sample, { lanes, otherwise }, async ({ key, versionId }) => {
    const found = await headObject(client(), bucketName, key, versionId);
    // S3 answers a head request for an archived version too, though it cannot be copied, so
    // success alone proves too little.
    if (isObjectArchived(found)) {
      throw codedError(
        'InvalidObjectState',
        'This version is archived. It must be restored from its archive first.',
      );
    }
  });
  // With nothing to restore the sample is empty, and the drill counts as ready.
  return {
    ready: failed.length === 0,
    sampled: sample.length,
    restoreCount: toRestore.length,
    deleteCount: toDelete.length,
    reversibleWrites: versioningStatus === 'Enabled',
    failures: failed.map(({ key, error, code }) => ({ key, error, code })),
  };
}

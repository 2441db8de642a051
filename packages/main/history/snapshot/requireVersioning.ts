/*
 * Guards the history of a bucket: it reads the versioning state and hands it on with a narrowed
 * status, or throws the coded error that callers answer with.
 */
import type { S3Client } from '@aws-sdk/client-s3';
import type { Versioning, VersioningStatus } from '@corvane/bridge/bucket-settings/versions.ts';
import { readVersioning } from '../../bucket-settings/index.ts';
import { codedError } from '../../errors/codedError.ts';

interface KeptVersions extends VersioningStatus {
  status: Versioning;
}

/** Fails for a bucket that never kept versions, as it has no history. */
export async function requireVersioning(client: S3Client, bucketName: string): Promise<KeptVersions> {
  const { status, mfaDelete } = await readVersioning(client, bucketName);
  // Only 'Disabled' is refused, so any other status passes, also one under which versions are no
  // longer being added.
  if (status !== 'Disabled') return { status, mfaDelete };
  throw codedError(
    'VersioningNotEnabled',
    'Time-travel requires bucket versioning to be enabled. This bucket has no version history.',
  );
}

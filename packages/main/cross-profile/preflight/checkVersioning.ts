/*
 * Reports a failed check when a transfer of all versions would end in a bucket that does not keep
 * them. An existing destination is examined itself; for a bucket that a migration has yet to
 * create, it matters whether the source has any history to lose.
 */
import type { S3Client } from '@aws-sdk/client-s3';
import { messageOf } from '../../errors/messageOf.ts';
import { hasHistory, requireVersioning } from '../histories/listHistories.ts';
import type { RequiredTransfer } from '../request/requiredTransfer.ts';
import type { Findings } from './findings.ts';

/** Says it when a history cannot be kept at the destination. A migration may copy the setting first. */
export async function checkVersioning(
  clients: { source: S3Client; destination: S3Client },
  { operation, source, destination, options }: RequiredTransfer,
  hasDestination: boolean,
  { stages, add }: Findings,
): Promise<void> {
  const isSetFirst = operation === 'migrate-bucket' && options.migrateConfiguration.versioning;
  if (options.versionMode === 'current' || isSetFirst) return;
  // Other operations do not create the bucket, so without one there is nothing to examine.
  if (!hasDestination && operation !== 'migrate-bucket') return;
  const from = { client: clients.source, location: source };
  try {
    await stages.run('Destination versioning', async () => {
      if (hasDestination)
        await requireVersioning(from, { client: clients.destination, location: destination });
      else if (await hasHistory(from))
        throw new Error(
          'The new bucket would keep no versions. Let the migration copy the versioning setting, too.',
        );
    });
  } catch (error) {
    // An abort has to end the preflight, not pass for a finding about versions.
    if (stages.signal.aborted) throw error;
    add('destination-versioning', 'fail', messageOf(error));
  }
}

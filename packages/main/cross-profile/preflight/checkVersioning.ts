import type { S3Client } from '@aws-sdk/client-s3';
import { messageOf } from '../../messageOf.ts';
import { requireVersioning } from '../histories/listHistories.ts';
import type { Findings } from './findings.ts';
import type { RequiredTransfer } from './transferRules.ts';

/** Says it when a history cannot be kept at the destination. A migration may copy the setting first. */
export async function checkVersioning(
  client: S3Client,
  { operation, destination, options }: RequiredTransfer,
  hasDestination: boolean,
  { stages, add }: Findings,
): Promise<void> {
  const isSetFirst = operation === 'migrate-bucket' && options.migrateConfiguration.versioning;
  if (options.versionMode === 'current' || isSetFirst) return;
  if (!hasDestination) {
    if (operation !== 'migrate-bucket') return;
    add(
      'destination-versioning',
      'fail',
      'The new bucket would keep no versions. Let the migration copy the versioning setting, too.',
    );
    return;
  }
  try {
    await stages.run('Destination versioning', () => requireVersioning({ client, location: destination }));
  } catch (error) {
    if (stages.signal.aborted) throw error;
    add('destination-versioning', 'fail', messageOf(error));
  }
}

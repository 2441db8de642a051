import { DeleteObjectCommand } from '@aws-sdk/client-s3';
import { codedError } from '../../errors/codedError.ts';
import { withS3CopyRetry } from '../../s3/copying/copyRetry.ts';
import { lookBeforeSending } from '../../s3/copying/lookBeforeRepeating.ts';
import type { ObjectHead } from '../../s3/findObject.ts';
import { removeUnchanged } from '../removeUnchanged.ts';
import { hasToken } from '../transferMark.ts';
import type { Carriage } from './carriage.ts';
import { isAsFound, lookAt } from './lookAt.ts';
import { sharedBy } from './sharedByRun.ts';

/** Deletes an original that was just looked at, once its copy was verified, and only if it is still the one that was copied. */
export async function removeTransferred(carriage: Carriage, original: ObjectHead | undefined): Promise<void> {
  const { run, key, versionId, source, note } = carriage;
  const { client, location } = run.source;
  if (original) {
    if (!isAsFound(source, original)) throw changedSince();
    // The work on the copy's tags took its time, in which others may have written.
    const lookAgain = async () => {
      const now = await lookAt(run.source, key, versionId);
      if (now && !isAsFound(original, now)) throw changedSince();
    };
    if (versionId) {
      const command = new DeleteObjectCommand({ Bucket: location.bucket, Key: key, VersionId: versionId });
      // While a bucket keeps no new versions, whatever is written gets this id.
      if (versionId === 'null') command.middlewareStack.use(lookBeforeSending(lookAgain));
      await withS3CopyRetry(() => client.send(command));
    } else {
      // Servers other than AWS may overlook the condition.
      const beforeDeleting = client.config.isCustomEndpoint ? lookAgain : undefined;
      const { isSourceSuspended } = sharedBy(run);
      if (!(await removeUnchanged(run.source, key, original, isSourceSuspended, beforeDeleting)))
        throw changedSince();
    }
  }
  note({ s: 'removed' });
}

/** Some servers take two names for one, such as "Photos" and "photos": the copy has then become the original. */
export function refuseItself(original: ObjectHead | undefined, token: string): void {
  if (!hasToken(original, token)) return;
  throw codedError(
    'SameObject',
    'The storage takes the new name for that of the same object; it was not deleted.',
  );
}

const changedSince = () =>
  codedError(
    'SourceChanged',
    'Source changed after destination verification; the newer source revision was not deleted.',
  );

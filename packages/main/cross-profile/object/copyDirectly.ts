/*
 * Has S3 copy an object with a single request, so that its bytes do not pass through this program.
 * `sendKnown` supplies the headers, `commit` the condition on the destination, and the innermost
 * function builds a new command from both for each sending.
 */
import { CopyObjectCommand } from '@aws-sdk/client-s3';
import { wholeChecksumAlgorithm } from '../../s3/copying/contentChecks.ts';
import { sourceOf } from '../../s3/copying/copyTask.ts';
import { lookBeforeRepeating } from '../../s3/copying/lookBeforeRepeating.ts';
import { repeatHeaders } from '../../s3/repeatHeaders.ts';
import type { Carriage } from './carriage.ts';
import { checkDestination, commit } from './commit.ts';
import { headersOf } from './headers.ts';
import { sendKnown } from './sendKnown.ts';

/** Has the storage copy an object in one request. */
export async function copyAtOnce(carriage: Carriage): Promise<void> {
  const { run, source, destinationKey } = carriage;
  const { client, location } = run.destination;
  const { preserveMetadata, preserveTags } = run.job.options;
  await sendKnown(carriage, headersOf(carriage), (known) =>
    commit(carriage, (condition) => {
      // With REPLACE, S3 takes the metadata from the request and not from the source; this lets
      // the copy bear its mark, but whatever is to be preserved must be in `known`. REPLACE for
      // tags, with none given, leaves the copy without any.
      const command = new CopyObjectCommand({
        ...known,
        ...condition,
        ...copiedFrom(carriage),
        Bucket: location.bucket,
        Key: destinationKey,
        MetadataDirective: 'REPLACE',
        ...(!preserveTags && { TaggingDirective: 'REPLACE' }),
        ...(!client.config.isCustomEndpoint && { ChecksumAlgorithm: wholeChecksumAlgorithm(source) }),
      });
      command.middlewareStack.use(repeatHeaders(preserveMetadata ? source : {}));
      command.middlewareStack.use(lookBeforeRepeating(() => checkDestination(carriage)));
      return client.send(command);
    }),
  );
}

/** How a copy inside the storage names its source. */
export function copiedFrom({ run, key, versionId, source }: Carriage) {
  // The destination's client sends the request, so its credentials must be able to read the source
  // bucket too.
  return sourceOf({
    client: run.destination.client,
    bucketName: run.source.location.bucket,
    sourceKey: key,
    sourceVersionId: versionId,
    source,
  });
}

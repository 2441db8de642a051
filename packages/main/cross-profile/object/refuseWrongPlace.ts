import { codedError } from '../../errors/codedError.ts';
import { isKeyTooLong } from '../../objects/index.ts';
import { storageOf } from '../storageOf.ts';
import type { TransferRun } from '../transferRun.ts';

/** Fails where an object would be copied over itself, or get a key that S3 does not take. */
export async function refuseWrongPlace(
  { source, destination }: TransferRun,
  key: string,
  destinationKey: string,
): Promise<void> {
  // S3 would only answer that something is wrong with the request.
  if (isKeyTooLong(destinationKey))
    throw codedError('KeyTooLong', 'The destination key would exceed 1,024 bytes.');
  if (source.location.bucket !== destination.location.bucket || key !== destinationKey) return;
  if ((await storageOf(source.client)) !== (await storageOf(destination.client))) return;
  throw new Error(
    'Source and destination resolve to the same S3 object; refusing a copy-then-delete operation.',
  );
}

/*
 * Checks a finished copy in two stages: first that the object found is the one this transfer
 * committed, then that its content matches the source. Returning normally narrows `copy` to a
 * present object for the caller.
 */
import { codedError } from '../../errors/codedError.ts';
import { verifyCopy } from '../../objects/index.ts';
import { checksumAlgorithms, wholeChecksum } from '../../s3/copying/contentChecks.ts';
import type { ObjectHead } from '../../s3/findObject.ts';
import { isCommitted } from '../transferMark.ts';
import type { Carriage } from './carriage.ts';

/** Fails unless what is at the destination is the whole copy. */
export function requireCopy(
  { source, token }: Carriage,
  copy: ObjectHead | undefined,
): asserts copy is ObjectHead {
  if (!isCommitted(copy, token, source))
    throw codedError(
      'VerificationFailed',
      'Verification failed: the destination is not the exact object committed by this transfer attempt.',
    );
  if (verifyCopy(source, copy!)) return;
  // Serves only the message: it names the first algorithm for which both objects have a whole
  // checksum, or MD5 when they share none.
  const compared = checksumAlgorithms.find(
    (name) => wholeChecksum(source, name) && wholeChecksum(copy!, name),
  );
  throw codedError(
    'VerificationFailed',
    `Verification failed: the destination ${compared ?? 'MD5'} checksum does not match the source.`,
  );
}

/*
 * Picks the route by letting the destination's identity request the headers of one sample object
 * from the source. Fixed strategies and separate storages are settled before any request is made.
 * The choice carries a check where there is something to tell the user, and the caller adds it to
 * the findings.
 */
import type { S3Client } from '@aws-sdk/client-s3';
import type { PreflightCheck } from '@corvane/bridge/cross-profile/preflight.ts';
import type { TransferRoute } from '@corvane/bridge/cross-profile/transferJob.ts';
import { messageOf } from '../../errors/messageOf.ts';
import { headObject } from '../../s3/findObject.ts';
import type { RequiredTransfer } from '../request/requiredTransfer.ts';
import type { Sample } from './findSample.ts';
import type { Stages } from './stages.ts';

interface Ways {
  /** The destination's account, asking for the source bucket. */
  client: S3Client;
  sample: Sample | undefined;
  isOneStorage: boolean;
  isAtAws: boolean;
}

interface Choice {
  route: TransferRoute;
  check?: Pick<PreflightCheck, 'status' | 'detail'>;
}

const refusal = 'The destination identity cannot read the source: ';

/** Finds out whether the destination's server can fetch the objects itself, or they have to pass through this computer. */
export async function chooseRoute(
  { strategy, source }: RequiredTransfer,
  { client, sample, isOneStorage, isAtAws }: Ways,
  stages: Stages,
): Promise<Choice> {
  if (strategy === 'managed') return { route: 'managed' };
  if (strategy === 'relay') return { route: 'relay' };
  const isRequired = strategy === 'direct';
  // A bucket and key of the same names may well be there, but are others.
  if (!isOneStorage) {
    const detail = `${refusal}the two profiles reach different storage services.`;
    return isRequired ? { route: 'relay', check: { status: 'fail', detail } } : { route: 'relay' };
  }
  // Nothing can be tried without an object, so a direct strategy is taken at its word and "auto"
  // falls back to relay, neither with a check.
  if (!sample) return { route: isRequired ? 'direct' : 'relay' };
  try {
    // The version is asked for as well, since a sample from a history may be an older version of
    // its key.
    await stages.run('Direct copy source access', () =>
      headObject(client, source.bucket, sample.key, sample.versionId),
    );
    const place = isAtAws ? 'inside AWS' : 'on the server';
    const detail = `The destination identity can read the source object, so data can remain ${place}.`;
    return { route: 'direct', check: { status: 'pass', detail } };
  } catch (error) {
    if (stages.signal.aborted) throw error;
    // The same refusal weighs differently: it fails a transfer that insists on the direct way, but
    // is a mere warning under "auto", where relay can take over.
    if (isRequired) return { route: 'relay', check: { status: 'fail', detail: refusal + messageOf(error) } };
    const detail =
      'No cross-account read permission was found. Corvane will securely stream between the two authenticated profiles.';
    return { route: 'relay', check: { status: 'warning', detail } };
  }
}

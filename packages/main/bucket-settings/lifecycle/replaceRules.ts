import type { LifecycleRule } from '@aws-sdk/client-s3';
import { extractAwsErrorCode } from '../../awsErrors.ts';
import { codedError } from '../../codedError.ts';
import { uninterrupted } from '../../connections/index.ts';
import { messageOf } from '../../messageOf.ts';
import { mustReplace } from '../mustReplace.ts';
import { haveSameRules } from './haveSameRules.ts';
import {
  hasLifecycle,
  type LifecycleBucket,
  type LifecycleConfiguration,
  readLifecycle,
  writeLifecycle,
} from './lifecycleConfiguration.ts';

/** Gives a bucket `rules` in place of those that the user has `seen`. Without any, its whole lifecycle configuration goes. */
export async function replaceRules(
  bucket: LifecycleBucket,
  seen: LifecycleRule[],
  rules?: LifecycleRule[],
): Promise<void> {
  const isToBeWritten = (found: LifecycleConfiguration | undefined) =>
    mustReplace('lifecycle rules', { found: found?.rules ?? [], seen, wanted: rules ?? [] }, haveSameRules);

  const before = await readLifecycle(bucket);
  if (!isToBeWritten(before)) return;
  const wanted = rules && { ...before, rules };
  if (bucket.client().config.isCustomEndpoint)
    // Without a look before a repetition: what such a server has forgotten would pass for somebody else's change.
    await uninterrupted(() => writeOrPutBack(bucket, before, wanted));
  else await writeLifecycle(bucket, wanted, async () => isToBeWritten(await readLifecycle(bucket)));
}

/**
 * Servers other than AWS may take a rule and forget conditions that they do not know: what was to delete large files then
 * deletes all. So they are asked what they have kept, and get the earlier rules again where that is something else.
 */
async function writeOrPutBack(
  bucket: LifecycleBucket,
  before: LifecycleConfiguration | undefined,
  wanted: LifecycleConfiguration | undefined,
): Promise<void> {
  try {
    await writeAndVerify(bucket, wanted);
  } catch (error) {
    // What was refused has changed nothing.
    if (await hasLifecycle(bucket, before).catch(() => false)) throw error;
    const outcome = await writeAndVerify(bucket, before).then(
      () => 'The earlier lifecycle rules were put back.',
      (failure) =>
        `Check the lifecycle rules of this bucket now: they may delete more than they should, and the earlier ones could not be put back (${messageOf(failure)}).`,
    );
    throw codedError(extractAwsErrorCode(error), `${outcome} ${messageOf(error)}`);
  }
}

async function writeAndVerify(
  bucket: LifecycleBucket,
  wanted: LifecycleConfiguration | undefined,
): Promise<void> {
  await writeLifecycle(bucket, wanted);
  if (await hasLifecycle(bucket, wanted)) return;
  throw codedError(
    'VerificationFailed',
    'The server did not keep the lifecycle rules as they were sent. It may not know all of their conditions.',
  );
}

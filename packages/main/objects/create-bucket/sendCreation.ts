import { CreateBucketCommand, type CreateBucketCommandInput, type S3Client } from '@aws-sdk/client-s3';
import { attemptsOf, extractAwsErrorCode, hasCode, httpStatusOf } from '../../errors/awsErrors.ts';
import { codedError } from '../../errors/codedError.ts';
import { messageOf } from '../../errors/messageOf.ts';
import { findBucket, type Taken } from '../../s3/findBucket.ts';

interface NewBucketPlace {
  bucketName: string;
  /** Empty on a server that has none. */
  region: string;
  objectLockEnabled: boolean;
}

/**
 * Makes a bucket. When the answer got lost, looks whether there is one now: it can only be the new one if the name `wasFree`.
 */
export async function sendCreation(
  client: () => S3Client,
  place: NewBucketPlace,
  wasFree: boolean,
): Promise<void> {
  try {
    await client().send(creationOf(place));
  } catch (error) {
    // Some servers let a connection sign for any Region, but know no place of that name.
    if (place.region && hasCode(error, 'InvalidLocationConstraint') && client().config.isCustomEndpoint)
      return await sendCreation(client, { ...place, region: '' }, wasFree);
    const isAnswered = httpStatusOf(error) !== undefined;
    if (isAnswered && attemptsOf(error) === 1) throw error;
    // S3 answers this to a second try when the first one has made the bucket.
    if (wasFree && hasCode(error, 'BucketAlreadyOwnedByYou')) return;
    const found = await lookAgain(client, place.bucketName);
    if (wasFree && found === 'open') return;
    if (isAnswered || found === 'free') throw error;
    throw codedError(
      extractAwsErrorCode(error),
      `The server has not told whether it created the bucket. Look for it before you try again. (${messageOf(error)})`,
    );
  }
}

async function lookAgain(client: () => S3Client, bucketName: string): Promise<Taken> {
  try {
    return await findBucket(client(), bucketName);
  } catch {
    return 'unknown';
  }
}

function creationOf({ bucketName, region, objectLockEnabled }: NewBucketPlace): CreateBucketCommand {
  const hasLocation = !['us-east-1', 'auto', ''].includes(region);
  const command = new CreateBucketCommand({
    Bucket: bucketName,
    ...(hasLocation && { CreateBucketConfiguration: { LocationConstraint: region as 'eu-west-1' } }),
    ...(objectLockEnabled && { ObjectLockEnabledForBucket: true }),
  });
  if (hasLocation) return command;
  command.middlewareStack.add(
    (next) => (args) => {
      delete (args.input as CreateBucketCommandInput).CreateBucketConfiguration;
      return next(args);
    },
    // Behind the client's own, which takes the Region that it signs for to be a location.
    { name: 'corvaneNoLocation', step: 'initialize', priority: 'low' },
  );
  return command;
}

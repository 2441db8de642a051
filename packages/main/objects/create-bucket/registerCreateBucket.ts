/*
 * Takes the window's request for a new bucket through to an answer. The input is checked first,
 * then the name is looked up, a public website is put to the user, the bucket is made, and only
 * then are its settings applied. What throws on the way is turned into a plain failure by the
 * handler. A configuration that reports failure is answered as partial instead, with its stages,
 * because the bucket exists by then.
 */
import {
  type BucketCreation,
  type BucketStage,
  createBucketRequests,
  type NewBucketOptions,
} from '@corvane/bridge/objects/createBucket.ts';
import type { RequestRegistry } from '@corvane/shell';
import { checkAwsRegionName, holdClient, uninterrupted } from '../../connections/index.ts';
import { failureOf, refuse } from '../../requests/answer.ts';
import { registerHandlers } from '../../requests/bridge.ts';
import { requireInput } from '../../requests/inputs.ts';
import { isRecord } from '../../requests/isRecord.ts';
import { logged } from '../../requests/loggedHandlers.ts';
import type { BucketServices } from '../bucketServices.ts';
import { checkNewName } from './checkNewName.ts';
import { configureNewBucket } from './configureNewBucket.ts';
import { refuseTaken } from './refuseTaken.ts';
import { reviewWebsite } from './reviewWebsite.ts';
import { sendCreation } from './sendCreation.ts';
import { isWebsite, pagesOf } from './website.ts';

const created: BucketStage = { name: 'createBucket', status: 'success' };

/** Answers the window's request for a new bucket. */
export function registerCreateBucket(requests: RequestRegistry, services: BucketServices): void {
  const handlers = logged<typeof createBucketRequests>({
    async createBucket({ bucketName, region, s3Options }) {
      try {
        const options: NewBucketOptions = isRecord(s3Options) ? s3Options : {};
        // The await keeps a rejection inside this try; a bare return would let it get past the
        // catch.
        return await createBucket(services, textOf(bucketName), textOf(region), options);
      } catch (error) {
        return failureOf(error, 'Unknown error creating bucket.');
      }
    },
  });
  registerHandlers(requests, createBucketRequests)(handlers);
}

/**
 * A value that is no text becomes empty and is left to the checks that follow: “ eu-west-1 ” gives
 * “eu-west-1”, the number 5 gives “”.
 */
const textOf = (value: unknown) => (typeof value === 'string' ? value.trim() : '');

async function createBucket(
  services: BucketServices,
  bucketName: string,
  wantedRegion: string,
  options: NewBucketOptions,
): Promise<BucketCreation> {
  requireInput(services.identity.currentOwner(), 'S3 client not initialised.', 'NotLoggedIn');
  checkNewName(bucketName);
  const isCompatible = services.clients.getEndpointConfig() !== null;
  // A compatible server may go without a Region: with none wanted and none current this is empty,
  // and the creation then names no location.
  const region = isCompatible
    ? wantedRegion || services.clients.getCurrentRegion() || ''
    : checkRegion(wantedRegion);
  const held = holdClient(services);
  const client = () => held(region);
  const isPublic = isWebsite(options);
  if (isPublic) checkWebsite(options, isCompatible);

  // Looked up before the dialog, so that nobody is asked to confirm a name that cannot be had.
  let taken = await refuseTaken(client(), bucketName, region);
  if (isPublic) {
    if (!(await reviewWebsite(services, bucketName, region)))
      return {
        ...refuse('Static website bucket creation canceled by the user.', 'USER_CANCELED'),
        bucketCreated: false,
        partial: false,
        stages: [],
      };
    // Somebody may have taken the name while the user was thinking.
    taken = await refuseTaken(client(), bucketName, region);
  }
  const objectLockEnabled = options.objectLockEnabled === true;
  // Only “free” counts. After any other finding, a bucket that turns up once the answer got lost
  // may be an older one, and must not be reported as made.
  await sendCreation(client, { bucketName, region, objectLockEnabled }, taken === 'free');

  // A bucket that exists is also brought to what was asked for when the user signs out or closes the program.
  const configuration = await uninterrupted(() =>
    configureNewBucket({ client, bucketName, region, isCompatible, options }),
  );
  // The creation comes first. Below, `stages` stands behind the spread so that this list replaces
  // the configuration's own.
  const stages = [created, ...configuration.stages];
  if (configuration.success) return { ...configuration, partial: false, bucketCreated: true, stages };
  const { error, code } = configuration;
  console.warn(
    `[IPC createBucket] Bucket exists but configuration failed at ${stages.at(-1)?.name}: ${error}`,
  );
  return {
    ...refuse(
      `Bucket “${bucketName}” was created, but its requested configuration is incomplete: ${error || 'unknown configuration error'}`,
      code,
    ),
    partial: true,
    bucketCreated: true,
    stages,
  };
}

function checkRegion(region: string): string {
  requireInput(region, 'Region is required.', 'InvalidParameter_Region');
  checkAwsRegionName(region);
  return region;
}

/** Refuses what would end in a public bucket that shows nothing. */
function checkWebsite(options: NewBucketOptions, isCompatible: boolean): void {
  // A blank name has become “index.html” and passes; “docs/index.html” is refused.
  requireInput(!pagesOf(options).index.includes('/'), 'The index document cannot lie in a folder.');
  requireInput(
    options.defaultEncryption?.type !== 'SSE-KMS' || isCompatible,
    'A public website cannot show objects that are encrypted with a KMS key. Choose SSE-S3 for it.',
  );
}

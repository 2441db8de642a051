/*
 * Ties the window's directory-bucket requests to the functions that talk to S3. A handler checks
 * what it was sent, takes a client through hold, and passes it on as a function or for one region.
 * What goes wrong becomes a coded reply in answerCoded, except for the session probe, which builds
 * its reply itself because a failure must also be remembered. The probes are the one state that
 * the handlers share: a probe writes them, and the list of buckets reads them back for the same
 * owner, region and name.
 */
import {
  type DirectoryBucket,
  directoryBucketRequests,
} from '@corvane/bridge/bucket-settings/directoryBuckets.ts';
import type { RequestRegistry } from '@corvane/shell';
import { codedError } from '../../errors/codedError.ts';
import { messageOf } from '../../errors/messageOf.ts';
import { answerCoded, failureOf } from '../../requests/answer.ts';
import { registerHandlers } from '../../requests/bridge.ts';
import { isKey, isText, requireConfirmation, requireInput, trimmed } from '../../requests/inputs.ts';
import { logged } from '../../requests/loggedHandlers.ts';
import { holdAwsClient } from '../heldAwsClient.ts';
import type { BucketSettingsServices } from '../services.ts';
import { createDirectoryBucket, deleteDirectoryBucket } from './changeDirectoryBuckets.ts';
import { getDirectoryBucketEndpoints, validateDirectoryBucketInput } from './directoryBucketNames.ts';
import { browseDirectoryBucket, pageOfDirectoryBuckets } from './directoryListings.ts';
import { previewDirectoryObject } from './previewDirectoryObject.ts';
import { SessionProbes } from './sessionProbes.ts';

/**
 * S3 counts a key in bytes of UTF-8, not in letters: 600 times "é" is 1200 bytes and too long,
 * though the string has a length of 600.
 */
const longestKey = 1024;

/** Answers the window's requests for buckets of S3 Express One Zone. The client opens sessions with them by itself. */
export function registerDirectoryBuckets(requests: RequestRegistry, services: BucketSettingsServices): void {
  const { clients, identity } = services;
  // Kept in memory for as long as the handlers are registered, and shared by the probe and the
  // list.
  const probes = new SessionProbes();
  const hold = () => holdAwsClient(services, 'Directory buckets');
  // The current region steps in only for an undefined one; an empty string is passed on as it is.
  // The owner is read here, before anything is awaited, so that an outcome is filed under whoever
  // asked.
  const placeOf = ({
    name,
    region = clients.getCurrentRegion() ?? '',
  }: {
    name: string;
    region?: string | undefined;
  }) => ({
    owner: identity.currentOwner(),
    bucket: trimmed(name),
    region: trimmed(region),
  });
  /** The client for a bucket's objects. */
  const openBucket = ({ name, region }: { name: string; region: string }) => {
    const client = hold();
    // The zone is part of the bucket's name, so it is taken from there. With it, an existing
    // bucket passes through the same validation as one that is to be created.
    const { zoneId } = getDirectoryBucketEndpoints(name, region);
    const bucket = validateDirectoryBucketInput({ name, zoneId, region });
    return { bucketName: bucket.name, client: () => client(bucket.region) };
  };

  const handlers = logged<typeof directoryBucketRequests>({
    listDirectoryBuckets: ({ region: asked, continuationToken }) =>
      answerCoded('Failed to list directory buckets', async () => {
        const client = hold();
        // An empty region counts as none here, so the current one is taken, and us-east-1 when
        // there is no current one either.
        const region = asked || clients.getCurrentRegion() || 'us-east-1';
        // Read before S3 is asked: somebody else may have signed in by the time the page arrives,
        // and must not be shown as the owner of these sessions.
        const owner = identity.currentOwner();
        const { buckets, ...page } = await pageOfDirectoryBuckets(client(region), region, continuationToken);
        // A session is found only under the very region it was probed with, as the region is part
        // of the record's key.
        const withSession = (bucket: DirectoryBucket) => ({
          ...bucket,
          session: probes.find({ owner, bucket: bucket.name ?? '', region: bucket.bucketRegion || region }),
        });
        return { region, buckets: buckets.map(withSession), ...page };
      }),

    createDirectoryBucket: ({ confirm, ...asked }) =>
      answerCoded('Failed to create directory bucket', async () => {
        requireConfirmation(confirm, 'Explicit confirmation is required');
        // The region only chooses the client; the rest is what the bucket is created from.
        const { region, ...place } = validateDirectoryBucketInput(asked);
        const client = hold();
        const made = await createDirectoryBucket(() => client(region), place);
        return { name: place.name, bucketArn: made?.BucketArn, location: made?.Location };
      }),

    deleteDirectoryBucket: ({ confirmation, ...asked }) =>
      answerCoded('Failed to delete directory bucket', async () => {
        const { bucket, region } = placeOf(asked);
        // An empty name cannot be confirmed by an empty text, because the bucket itself must be
        // there first. Blanks around either text do not matter, but upper and lower case do.
        requireInput(
          bucket && isText(confirmation) && confirmation.trim() === bucket,
          'Type the exact directory bucket name to confirm deletion',
          'CONFIRMATION_REQUIRED',
        );
        const client = hold();
        await deleteDirectoryBucket(() => client(region), bucket);
        return {};
      }),

    getDirectoryBucketEndpoints: (asked) =>
      answerCoded('Could not resolve directory bucket endpoints', () => {
        // The client is not needed for working out names, but when this call throws, no endpoints
        // are answered. It stands outside the inner try, so its error keeps its own code.
        hold();
        const { bucket, region } = placeOf(asked);
        try {
          return getDirectoryBucketEndpoints(bucket, region);
        } catch (error) {
          throw codedError('INVALID_DIRECTORY_BUCKET', messageOf(error));
        }
      }),

    async probeDirectoryBucketSession(asked) {
      // Outside the try, since the catch needs the place to note the failure.
      const place = placeOf(asked);
      const facts = { managedBySdk: true, credentialsExposed: false } as const;
      try {
        const client = hold();
        const endpoints = getDirectoryBucketEndpoints(place.bucket, place.region);
        const session = await probes.probe(client(place.region), place);
        return { success: true, ...facts, ...endpoints, session };
      } catch (error) {
        // Also notes what failed before a request was sent, such as a name without a valid zone.
        // It replaces an earlier "ready" for the same place.
        const session = probes.noteFailure(place, error);
        return { ...failureOf(error, 'Session probe failed'), ...facts, session };
      }
    },

    listDirectoryBucketObjects: ({ prefix = '', continuationToken, ...asked }) =>
      answerCoded('Could not browse directory bucket', async () => {
        const { bucketName, client } = openBucket(asked);
        // S3 lists directory buckets by whole folders: "" and "a/" pass, "a" does not.
        const isFolder = isText(prefix) && (prefix === '' || prefix.endsWith('/'));
        requireInput(isFolder, 'Directory bucket prefixes must end with /', 'INVALID_PREFIX');
        return await browseDirectoryBucket(client(), { bucketName, prefix, continuationToken });
      }),

    readDirectoryBucketObject: ({ key, ...asked }) =>
      answerCoded('Could not read directory bucket object', async () => {
        const { bucketName, client } = openBucket(asked);
        const isSound = isKey(key) && Buffer.byteLength(key) <= longestKey;
        requireInput(isSound, 'A valid object key is required', 'INVALID_KEY');
        // Passes the function, not a client, because the preview takes a client anew for each of
        // its two requests.
        return await previewDirectoryObject(client, bucketName, key);
      }),
  });
  registerHandlers(requests, directoryBucketRequests)(handlers);
}

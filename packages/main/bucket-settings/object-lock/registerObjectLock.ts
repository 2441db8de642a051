/*
 * Registers the handlers that read and write a bucket's default retention, and the retention and
 * legal hold of one object version. Each checks its input, gets a client for the connection and
 * leaves the S3 calls to the governance and default retention modules; `answerCoded` makes the
 * reply. The two reads of an object's lock share `findLock`, which decides when an error or a
 * missing version means "no lock". That decision differs between AWS and custom endpoints.
 */
import type { S3Client } from '@aws-sdk/client-s3';
import { objectLockRequests } from '@corvane/bridge/bucket-settings/objectLock.ts';
import type { VersionedAddress } from '@corvane/bridge/objects/browsing.ts';
import type { RequestRegistry } from '@corvane/shell';
import { holdClient } from '../../connections/index.ts';
import { hasCode } from '../../errors/awsErrors.ts';
import { answerCoded } from '../../requests/answer.ts';
import { registerHandlers } from '../../requests/bridge.ts';
import { isFilled, requireBucketName, requireInput } from '../../requests/inputs.ts';
import { isRecord } from '../../requests/isRecord.ts';
import { logged } from '../../requests/loggedHandlers.ts';
import { headObject } from '../../s3/findObject.ts';
import { setLegalHold, setRetention } from '../governance/changeLocks.ts';
import {
  expectLock,
  type LockedVersion,
  type ReadLock,
  readLegalHold,
  readRetention,
  saysNone,
} from '../governance/objectLocks.ts';
import { readRetainUntil } from '../governance/retainUntil.ts';
import type { BucketSettingsServices } from '../services.ts';
import { changeDefaultRetention, readObjectLock } from './defaultRetention.ts';

/** Answers the window's requests for a bucket's Object Lock, and for the locks of one object. */
export function registerObjectLock(requests: RequestRegistry, services: BucketSettingsServices): void {
  const handlers = logged<typeof objectLockRequests>({
    getObjectLockConfiguration: ({ bucketName }) =>
      answerCoded('Failed to get object lock config', async () => {
        requireBucketName(bucketName);
        const found = await readObjectLock(holdClient(services)(), bucketName);
        // A bucket without Object Lock is a success with null. One that has it but no default
        // retention gets a configuration whose `rule` is undefined.
        if (!found) return { configuration: null };
        const { Mode: mode, Days: days, Years: years } = found.Rule?.DefaultRetention ?? {};
        const rule = mode && { defaultRetention: { mode, days, years } };
        return { configuration: { objectLockEnabled: found.ObjectLockEnabled, rule } };
      }),

    putObjectLockConfiguration: ({ bucketName, configuration }) =>
      answerCoded('Failed to set object lock config', async () => {
        requireBucketName(bucketName);
        requireInput(isRecord(configuration), 'configuration is required');
        const { rule } = configuration;
        const wanted = rule?.defaultRetention;
        // An empty one would take away what the bucket has.
        requireInput(!rule || isFilled(wanted?.mode), 'The default retention needs a mode');
        // Without a rule `wanted` is undefined, which takes the default retention away and turns
        // Object Lock on where the bucket has had none.
        await changeDefaultRetention(holdClient(services), bucketName, wanted);
        return {};
      }),

    getObjectRetention: (object) =>
      answerCoded('Failed to get retention', async () => ({
        retention: await findLock(holdClient(services), versionOf(object), readRetention),
      })),

    putObjectRetention: ({ mode, retainUntilDate, bypassGovernanceRetention, ...object }) =>
      answerCoded('Failed to set retention', async () => {
        // Takes text or milliseconds. What it cannot read, undefined included, ends at the check
        // below.
        const until = readRetainUntil(retainUntilDate);
        requireInput(until, 'Invalid retainUntilDate value', 'ValidationError');
        // S3 decides on a GOVERNANCE date in the past. For COMPLIANCE a date equal to now is
        // refused too, as it must be strictly later.
        requireInput(
          mode !== 'COMPLIANCE' || until.getTime() > Date.now(),
          'retainUntilDate must be in the future for COMPLIANCE mode.',
          'ValidationError',
        );
        // Nothing but a real `true` lifts the protection; a text such as "true" does not.
        const isBypassed = bypassGovernanceRetention === true;
        await setRetention(holdClient(services), versionOf(object), { mode, until }, isBypassed);
        return {};
      }),

    getObjectLegalHold: (object) =>
      answerCoded('Failed to get legal hold', async () => {
        const status = await findLock(holdClient(services), versionOf(object), readLegalHold);
        // Keeps null as it is, so that "no hold" does not become an object with an empty status.
        return { legalHold: status && { status } };
      }),

    putObjectLegalHold: ({ status, ...object }) =>
      answerCoded('Failed to set legal hold', async () => {
        await setLegalHold(holdClient(services), versionOf(object), status);
        return {};
      }),
  });
  registerHandlers(requests, objectLockRequests)(handlers);
}

/**
 * Turns an address from the window into the parameters of an S3 command. An empty version becomes
 * undefined, which the SDK leaves out, and S3 then takes the current version.
 */
function versionOf({ bucketName, key, versionId }: VersionedAddress): LockedVersion {
  requireBucketName(bucketName);
  return { Bucket: bucketName, Key: key, VersionId: versionId || undefined };
}

/** One lock of an object, or `null` when it has none. */
async function findLock<Lock>(
  client: () => S3Client,
  version: LockedVersion,
  read: ReadLock<Lock>,
): Promise<Lock | null> {
  // On AWS the head request is spared, and the lock is asked for directly.
  const { isCustomEndpoint } = client().config;
  // Object Lock brings versions with it. A server without both may answer with the whole object when asked for a lock.
  const mayBeLocked =
    !isCustomEndpoint ||
    (await headObject(client(), version.Bucket, version.Key, version.VersionId)).VersionId;
  // A failed head request does not end here but throws, so a missing object is not reported as one
  // without a lock.
  if (!mayBeLocked) return null;
  try {
    return (await expectLock(client(), version, read)) ?? null;
  } catch (error) {
    // S3 tells a bucket without Object Lock from an object without a lock, and its words for that are passed on.
    if (isCustomEndpoint ? saysNone(error) : hasCode(error, 'NoSuchObjectLockConfiguration')) return null;
    // On AWS this includes InvalidRequest for a bucket without Object Lock; on a custom endpoint,
    // whatever `saysNone` does not accept.
    throw error;
  }
}

import { isDeepStrictEqual } from 'node:util';
import {
  GetObjectLegalHoldCommand,
  GetObjectRetentionCommand,
  PutObjectLegalHoldCommand,
  PutObjectRetentionCommand,
  type S3Client,
} from '@aws-sdk/client-s3';
import type { RetentionMode } from '@corvane/bridge/bucket-settings/governance.ts';
import { httpStatusOf } from '../../awsErrors.ts';
import { codedError } from '../../codedError.ts';
import { sendOrFind } from '../../sendOrFind.ts';
import type { LockedVersion } from './objectLocks.ts';

/** Puts a version on hold, or takes its hold off. */
export async function setLegalHold(
  client: () => S3Client,
  version: LockedVersion,
  Status: 'ON' | 'OFF',
): Promise<void> {
  const read = async () => (await client().send(new GetObjectLegalHoldCommand(version))).LegalHold?.Status;
  await expectLocks(client, read);
  await sendOrFind<unknown>(
    () => client().send(new PutObjectLegalHoldCommand({ ...version, LegalHold: { Status } })),
    async () => (await read()) === Status,
  );
}

/** Keeps a version from being deleted until a date. */
export async function setRetention(
  client: () => S3Client,
  version: LockedVersion,
  wanted: { Mode: RetentionMode; RetainUntilDate: Date },
  BypassGovernanceRetention: boolean,
): Promise<void> {
  const put = { ...version, BypassGovernanceRetention, Retention: wanted };
  const read = async () => (await client().send(new GetObjectRetentionCommand(version))).Retention;
  await expectLocks(client, async () => (await read())?.Mode);
  await sendOrFind<unknown>(
    () => client().send(new PutObjectRetentionCommand(put)),
    async () => isDeepStrictEqual(await read(), wanted),
  );
}

/**
 * Fails where a server answers with something else when it is asked for a lock. One that does not know them may take a new
 * one for the object's content.
 */
async function expectLocks(client: () => S3Client, read: () => Promise<string | undefined>): Promise<void> {
  if (!client().config.isCustomEndpoint) return;
  try {
    if (await read()) return;
  } catch (error) {
    const status = httpStatusOf(error);
    if (!status) throw error;
    // Of an object without a lock it says so.
    if (status !== 200) return;
  }
  throw codedError(
    'InvalidResponse',
    'The server did not answer with the lock. It may not have Object Lock.',
  );
}

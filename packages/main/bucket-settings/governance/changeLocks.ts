import { PutObjectLegalHoldCommand, PutObjectRetentionCommand, type S3Client } from '@aws-sdk/client-s3';
import type { RetentionMode } from '@corvane/bridge/bucket-settings/governance.ts';
import { isNotImplemented } from '../../errors/awsErrors.ts';
import { replaceSetting } from '../../s3/settings/replaceSetting.ts';
import { sendOrFind } from '../../s3/settings/sendOrFind.ts';
import {
  expectLock,
  type LockedVersion,
  type ReadLock,
  readLegalHold,
  readRetention,
  saysNone,
} from './objectLocks.ts';

/** Puts a version on hold, or takes its hold off. */
export async function setLegalHold(
  client: () => S3Client,
  version: LockedVersion,
  Status: 'ON' | 'OFF',
): Promise<void> {
  await expectServerWithLocks(client, version, readLegalHold);
  await sendOrFind<unknown>(
    () => client().send(new PutObjectLegalHoldCommand({ ...version, LegalHold: { Status } })),
    async () => (await readLegalHold(client(), version)) === Status,
  );
}

/** Keeps a version from being deleted until a date. */
export async function setRetention(
  client: () => S3Client,
  version: LockedVersion,
  { mode, until }: { mode: RetentionMode; until: Date },
  BypassGovernanceRetention: boolean,
): Promise<void> {
  const Retention = { Mode: mode, RetainUntilDate: until };
  await expectServerWithLocks(client, version, readRetention);
  const put = new PutObjectRetentionCommand({ ...version, BypassGovernanceRetention, Retention });
  await replaceSetting(client, put, {
    isMade: async () => {
      const found = await readRetention(client(), version);
      // Some servers may only count whole seconds.
      return found?.mode === mode && Math.abs(Date.parse(found.retainUntilDate) - until.getTime()) < 1000;
    },
    // Ceph takes a date after 2106 for one long ago.
    otherwise: 'The server has kept another retention than this one. Choose an earlier date.',
  });
}

/** Fails unless a server has shown that it knows the lock: others may take a new one for the object's content. */
async function expectServerWithLocks(
  client: () => S3Client,
  version: LockedVersion,
  read: ReadLock<unknown>,
): Promise<void> {
  if (!client().config.isCustomEndpoint) return;
  try {
    await expectLock(client(), version, read);
  } catch (error) {
    if (isNotImplemented(error) || !saysNone(error)) throw error;
  }
}

import { isDeepStrictEqual } from 'node:util';
import {
  GetObjectLegalHoldCommand,
  GetObjectRetentionCommand,
  PutObjectLegalHoldCommand,
  PutObjectRetentionCommand,
  type S3Client,
} from '@aws-sdk/client-s3';
import type { RetentionMode } from '@corvane/bridge/bucket-settings/governance.ts';
import { sendOrFind } from '../sendOrFind.ts';
import type { LockedVersion } from './objectLocks.ts';

/** Puts a version on hold, or takes its hold off. */
export function setLegalHold(
  client: () => S3Client,
  version: LockedVersion,
  Status: 'ON' | 'OFF',
): Promise<unknown> {
  return sendOrFind<unknown>(
    () => client().send(new PutObjectLegalHoldCommand({ ...version, LegalHold: { Status } })),
    async () => {
      const { LegalHold } = await client().send(new GetObjectLegalHoldCommand(version));
      return LegalHold?.Status === Status;
    },
  );
}

/** Keeps a version from being deleted until a date. */
export function setRetention(
  client: () => S3Client,
  version: LockedVersion,
  wanted: { Mode: RetentionMode; RetainUntilDate: Date },
  BypassGovernanceRetention: boolean,
): Promise<unknown> {
  const put = { ...version, BypassGovernanceRetention, Retention: wanted };
  return sendOrFind<unknown>(
    () => client().send(new PutObjectRetentionCommand(put)),
    async () => {
      const { Retention } = await client().send(new GetObjectRetentionCommand(version));
      return isDeepStrictEqual(Retention, wanted);
    },
  );
}

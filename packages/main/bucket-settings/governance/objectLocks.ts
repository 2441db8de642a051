import { GetObjectLegalHoldCommand, GetObjectRetentionCommand, type S3Client } from '@aws-sdk/client-s3';
import type { GovernedObject } from '@corvane/bridge/bucket-settings/governance.ts';
import type { ObjectRetention } from '@corvane/bridge/bucket-settings/objectLock.ts';
import {
  extractAwsErrorCode,
  hasCode,
  httpStatusOf,
  isAccessDenied,
  isNotImplemented,
} from '../../errors/awsErrors.ts';
import { codedError } from '../../errors/codedError.ts';
import { messageOf } from '../../errors/messageOf.ts';
import { refuseLongReply } from '../../s3/settings/refuseReply.ts';
import { inThousands } from '../../text/inThousands.ts';

/** One version of an object, or the one that is there now. */
export interface LockedVersion {
  Bucket: string;
  Key: string;
  VersionId: string | undefined;
}

/** Why something of an object could not be read. */
interface Unread {
  what: 'legal hold' | 'retention';
  code: string;
  reason: string;
}

export interface ObjectLocks extends Pick<GovernedObject, 'legalHold' | 'retention'> {
  unread: Unread[];
}

/** In bytes, with much to spare. */
const longestLock = 64 * 1024;

const noLock = () =>
  codedError('InvalidResponse', 'The server did not answer with the lock. It may not have Object Lock.');

/** Asks for one lock of a version. Nothing when there is none in the answer. */
export type ReadLock<Lock> = (client: S3Client, version: LockedVersion) => Promise<Lock | undefined>;

export const readLegalHold: ReadLock<'ON' | 'OFF'> = async (client, version) => {
  const get = new GetObjectLegalHoldCommand(version);
  get.middlewareStack.use(refuseLongReply(longestLock, noLock));
  const { LegalHold } = await client.send(get);
  return LegalHold?.Status;
};

export const readRetention: ReadLock<ObjectRetention> = async (client, version) => {
  const get = new GetObjectRetentionCommand(version);
  get.middlewareStack.use(refuseLongReply(longestLock, noLock));
  const { Retention } = await client.send(get);
  const { Mode: mode, RetainUntilDate: date } = Retention ?? {};
  return mode && date && { mode, retainUntilDate: date.toISOString() };
};

/** Reads what keeps an object from being deleted. A read that fails is not taken for "none". */
export async function readLocks(client: S3Client, version: LockedVersion): Promise<ObjectLocks> {
  const unread: Unread[] = [];
  const read = async <Reply>(what: Unread['what'], right: string, reply: Promise<Reply>) => {
    try {
      return await reply;
    } catch (error) {
      if (saysNone(error)) return undefined;
      const code = extractAwsErrorCode(error);
      // S3's own words name the object.
      const reason = isAccessDenied(error) ? `This profile lacks ${right}.` : messageOf(error) || code;
      unread.push({ what, code, reason });
      return undefined;
    }
  };
  const [legalHold, retention] = await Promise.all([
    read('legal hold', 's3:GetObjectLegalHold', readLegalHold(client, version)),
    read('retention', 's3:GetObjectRetention', readRetention(client, version)),
  ]);
  return { legalHold, retention, unread };
}

/**
 * Reads one lock, and fails where a compatible server answers with something else: it may not know them, and takes a new
 * one for the object's content.
 */
export async function expectLock<Lock>(
  client: S3Client,
  version: LockedVersion,
  read: ReadLock<Lock>,
): Promise<Lock | undefined> {
  try {
    const lock = await read(client, version);
    if (lock || !client.config.isCustomEndpoint) return lock;
  } catch (error) {
    if (httpStatusOf(error) !== 200) throw error;
  }
  throw noLock();
}

/** Says in one sentence for each reason how many objects it has hit. */
export function describeUnread(unread: Unread[]): string[] {
  const hits = Map.groupBy(unread, ({ what, code }) => `${what} ${code}`).values();
  return hits
    .map((same) => {
      const objects = same.length === 1 ? '1 object' : `${inThousands(same.length)} objects`;
      return `The ${same[0]!.what} of ${objects} could not be read: ${same[0]!.reason}`;
    })
    .toArray();
}

/** Whether an object has no hold or retention, its bucket has no Object Lock, or its server knows nothing of it. */
export function saysNone(error: unknown): boolean {
  return (
    hasCode(error, 'NoSuchObjectLockConfiguration', 'ObjectLockConfigurationNotFoundError') ||
    isNotImplemented(error) ||
    (hasCode(error, 'InvalidRequest') && /object ?lock/i.test(messageOf(error)))
  );
}

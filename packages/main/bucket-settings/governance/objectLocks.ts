import { GetObjectLegalHoldCommand, GetObjectRetentionCommand, type S3Client } from '@aws-sdk/client-s3';
import type { GovernedObject } from '@corvane/bridge/bucket-settings/governance.ts';
import { extractAwsErrorCode, hasCode, isAccessDenied, isNotImplemented } from '../../awsErrors.ts';
import { inThousands } from '../../inThousands.ts';
import { messageOf } from '../../messageOf.ts';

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
  const [hold, retained] = await Promise.all([
    read('legal hold', 's3:GetObjectLegalHold', client.send(new GetObjectLegalHoldCommand(version))),
    read('retention', 's3:GetObjectRetention', client.send(new GetObjectRetentionCommand(version))),
  ]);
  const { Mode: mode, RetainUntilDate: date } = retained?.Retention ?? {};
  return {
    legalHold: hold?.LegalHold?.Status,
    retention: mode && date && { mode, retainUntilDate: date.toISOString() },
    unread,
  };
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
function saysNone(error: unknown): boolean {
  return (
    hasCode(error, 'NoSuchObjectLockConfiguration', 'ObjectLockConfigurationNotFoundError') ||
    isNotImplemented(error) ||
    (hasCode(error, 'InvalidRequest') && /object ?lock/i.test(messageOf(error)))
  );
}

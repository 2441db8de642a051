/*
 * Asks a bucket for its versioning and its Object Lock at the same time, and turns each reply or
 * failure into a plain state. A failed read becomes a value instead of an error, so one setting
 * that cannot be read does not hide the other.
 */
import {
  GetBucketVersioningCommand,
  GetObjectLockConfigurationCommand,
  type S3Client,
} from '@aws-sdk/client-s3';
import type { PrefixMovePlan } from '@corvane/bridge/objects/folderMovePlan.ts';
import { hasCode, isNotImplemented } from '../../../errors/awsErrors.ts';
import { refuseListOrPage } from '../../../s3/settings/refuseReply.ts';

/**
 * 'Unknown' means that the read failed, which is not the same as 'Off'.
 */
export interface BucketProtection {
  versioning: PrefixMovePlan['versioning'];
  objectLock: 'Enabled' | 'Off' | 'Unknown';
}

/** Reads what a bucket keeps of the objects that are deleted in it. Never fails. */
export async function readProtection(client: () => S3Client, Bucket: string): Promise<BucketProtection> {
  const [versioning, objectLock] = await Promise.all([
    stateOf(async () => {
      const get = new GetBucketVersioningCommand({ Bucket });
      get.middlewareStack.use(refuseListOrPage());
      return (await client().send(get)).Status;
    }),
    stateOf(async () => {
      const get = new GetObjectLockConfigurationCommand({ Bucket });
      get.middlewareStack.use(refuseListOrPage());
      return (await client().send(get)).ObjectLockConfiguration?.ObjectLockEnabled;
    }),
  ]);
  return { versioning, objectLock };
}

async function stateOf<State>(read: () => Promise<State | undefined>): Promise<State | 'Off' | 'Unknown'> {
  try {
    // A reply without the field counts as 'Off': S3 sends no versioning status for a bucket where
    // it was never set.
    return (await read()) ?? 'Off';
  } catch (error) {
    // A server that does not know the setting does not keep anything either.
    const isOff = isNotImplemented(error) || hasCode(error, 'ObjectLockConfigurationNotFoundError');
    return isOff ? 'Off' : 'Unknown';
  }
}

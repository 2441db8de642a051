import { isDeepStrictEqual } from 'node:util';
import type { S3Client } from '@aws-sdk/client-s3';
import { hasCode } from '../awsErrors.ts';
import { type ReadableSetting, readSetting } from '../readSetting.ts';
import { sendOrFind } from '../sendOrFind.ts';

/** A setting that a bucket can have or not, and that S3 takes as a whole. */
export interface BucketSetting<Value> extends ReadableSetting<Value> {
  /** From `holdClient`. */
  client: () => S3Client;
  put: (value: Value) => Promise<unknown>;
  remove: () => Promise<unknown>;
}

/** Gives a bucket this setting in place of the one that it has. */
export async function writeSetting<Value>(
  setting: BucketSetting<Value>,
  value: Value,
  isSame: (found: Value, written: Value) => boolean = isDeepStrictEqual,
): Promise<void> {
  // Another server that does not know the setting may take it for a new bucket, and say that all went well.
  if (setting.client().config.isCustomEndpoint) await readSetting(setting);
  await sendOrFind(
    () => setting.put(value),
    async () => {
      const found = await readSetting(setting);
      return found !== undefined && isSame(found, value);
    },
  );
}

/** Does nothing when the bucket has none. */
export async function removeSetting<Value>(setting: BucketSetting<Value>): Promise<void> {
  const isGone = async () => (await readSetting(setting)) === undefined;
  // Another server that does not know the setting may remove the bucket.
  if (setting.client().config.isCustomEndpoint && (await isGone())) return;
  try {
    await sendOrFind(setting.remove, isGone);
  } catch (error) {
    if (!hasCode(error, setting.missing)) throw error;
  }
}

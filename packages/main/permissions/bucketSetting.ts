import { isDeepStrictEqual } from 'node:util';
import type { S3Client } from '@aws-sdk/client-s3';
import { hasCode, httpStatusOf } from '../awsErrors.ts';
import { codedError } from '../codedError.ts';
import { sendOrFind } from '../sendOrFind.ts';

/** A setting that a bucket can have or not, and that S3 takes as a whole. */
export interface BucketSetting<Value> {
  /** From `holdClient`. */
  client: () => S3Client;
  /** For the user, such as "bucket policy". */
  name: string;
  /** The code by which S3 says that a bucket has none. */
  missing: string;
  /** `null` when the bucket has none; nothing when the answer does not show the setting. */
  get: (client: S3Client) => Promise<Value | null | undefined>;
  put: (client: S3Client, value: Value) => Promise<unknown>;
  remove: (client: S3Client) => Promise<unknown>;
}

/** Nothing when the bucket has none. Fails where something else answers, such as a web page or a list of objects. */
export async function readSetting<Value>(setting: BucketSetting<Value>): Promise<Value | null> {
  const { client, name, missing, get } = setting;
  try {
    const found = await get(client());
    if (found !== undefined) return found;
  } catch (error) {
    if (hasCode(error, missing)) return null;
    if (httpStatusOf(error) !== 200) throw error;
  }
  throw codedError('InvalidResponse', `The server did not answer with the ${name}.`);
}

/** Gives a bucket this setting in place of the one that it has. */
export async function writeSetting<Value>(
  setting: BucketSetting<Value>,
  value: Value,
  isSame: (found: Value, written: Value) => boolean = isDeepStrictEqual,
): Promise<void> {
  const { client, put } = setting;
  // Another server that does not know the setting may take it for a new bucket, and say that all went well.
  if (client().config.isCustomEndpoint) await readSetting(setting);
  await sendOrFind(
    () => put(client(), value),
    async () => {
      const found = await readSetting(setting);
      return found !== null && isSame(found, value);
    },
  );
}

/** Does nothing when the bucket has none. */
export async function removeSetting<Value>(setting: BucketSetting<Value>): Promise<void> {
  const { client, remove } = setting;
  const isGone = async () => (await readSetting(setting)) === null;
  // Another server that does not know the setting may remove the bucket.
  if (client().config.isCustomEndpoint && (await isGone())) return;
  try {
    await sendOrFind(() => remove(client()), isGone);
  } catch (error) {
    if (!hasCode(error, setting.missing)) throw error;
  }
}

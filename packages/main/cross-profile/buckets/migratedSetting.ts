import { isDeepStrictEqual } from 'node:util';
import type { S3Client } from '@aws-sdk/client-s3';
import type { Side, TransferRun } from '../transferRun.ts';

/** A bucket, and who asks for its settings. */
export interface Bucket {
  client: () => S3Client;
  bucketName: string;
}

export interface MigratedSetting<Value> {
  /** Nothing when the bucket has none. */
  read(bucket: Bucket): Promise<Value | undefined>;
  /** What the destination is to get where that is not just what the source has; nothing when it gets none. */
  choose?(run: TransferRun): Promise<Value | undefined>;
  /** Only called for a bucket that has none of its own. */
  write(bucket: Bucket, wanted: Value): Promise<void>;
  isSame?(found: Value | undefined, wanted: Value): boolean;
  /** Whether it is what each new bucket has by itself. */
  isUsual?(found: Value): boolean;
  /** For a setting that would also lock or delete what others keep in the bucket, or take rights from them. */
  isOnlyForEmpty?: true;
}

/** Copies a setting to the other bucket, and answers false when that keeps one of its own that is different. */
export type CopySetting = (run: TransferRun, isEmpty: boolean) => Promise<boolean>;

/** A bucket that is in use keeps whatever it has, and may also rely on having none. */
export function copying<Value>(setting: MigratedSetting<Value>): CopySetting {
  const { read, choose, write, isSame = isDeepStrictEqual, isUsual, isOnlyForEmpty } = setting;
  return async (run, isEmpty) => {
    const wanted = await (choose ? choose(run) : read(bucketOf(run.source)));
    if (wanted === undefined) return true;
    const destination = bucketOf(run.destination);
    const found = await read(destination);
    if (isSame(found, wanted)) return true;
    const hasNone = found === undefined ? isEmpty || !isOnlyForEmpty : isEmpty && isUsual?.(found);
    if (hasNone) await write(destination, wanted);
    return !!hasNone;
  };
}

export function bucketOf({ client, location }: Side): Bucket {
  return { client: () => client, bucketName: location.bucket };
}

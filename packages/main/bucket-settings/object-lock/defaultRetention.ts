import {
  GetObjectLockConfigurationCommand,
  type ObjectLockConfiguration,
  PutObjectLockConfigurationCommand,
  type S3Client,
} from '@aws-sdk/client-s3';
import type { DefaultRetention } from '@corvane/bridge/bucket-settings/objectLock.ts';
import { hasCode, httpStatusOf } from '../../awsErrors.ts';
import { codedError } from '../../codedError.ts';
import { sendOrFind } from '../../sendOrFind.ts';
import { normalizeValue } from '../normalizeValue.ts';

/** Nothing when the bucket has no Object Lock. */
export async function readObjectLock(
  client: S3Client,
  bucketName: string,
): Promise<ObjectLockConfiguration | undefined> {
  try {
    const get = new GetObjectLockConfigurationCommand({ Bucket: bucketName });
    const { ObjectLockConfiguration: found } = await client.send(get);
    if (found?.ObjectLockEnabled || !client.config.isCustomEndpoint) return found;
  } catch (error) {
    if (hasCode(error, 'ObjectLockConfigurationNotFoundError')) return undefined;
    if (httpStatusOf(error) !== 200) throw error;
  }
  // Such as its list of objects, which the client takes for a setting without content.
  throw codedError('InvalidResponse', 'The server did not answer with the Object Lock settings.');
}

/** Sets for how long new objects are locked, or that they are not. A bucket without Object Lock gets it. */
export async function changeDefaultRetention(
  client: () => S3Client,
  bucketName: string,
  wanted: DefaultRetention | undefined,
): Promise<void> {
  const changed = withDefaultRetention(await readObjectLock(client(), bucketName), wanted);
  const put = new PutObjectLockConfigurationCommand({ Bucket: bucketName, ObjectLockConfiguration: changed });
  const textOf = (configuration: unknown) => JSON.stringify(normalizeValue(configuration));
  await sendOrFind<unknown>(
    () => client().send(put),
    async () => textOf(await readObjectLock(client(), bucketName)) === textOf(changed),
  );
}

/** Keeps what else new objects get by themselves, such as an event hold. */
export function withDefaultRetention(
  found: ObjectLockConfiguration | undefined,
  wanted: DefaultRetention | undefined,
): ObjectLockConfiguration {
  const { mode: Mode, days: Days, years: Years } = wanted ?? {};
  const DefaultRetention = { ...found?.Rule?.DefaultRetention, Mode, Days, Years };
  const isEmpty = Object.values(DefaultRetention).every((value) => value === undefined);
  return {
    ...found,
    ObjectLockEnabled: 'Enabled',
    Rule: isEmpty ? undefined : { ...found?.Rule, DefaultRetention },
  };
}

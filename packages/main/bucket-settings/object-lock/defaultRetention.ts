import {
  GetObjectLockConfigurationCommand,
  type ObjectLockConfiguration,
  PutObjectLockConfigurationCommand,
  type S3Client,
} from '@aws-sdk/client-s3';
import type { DefaultRetention } from '@corvane/bridge/bucket-settings/objectLock.ts';
import { hasCode } from '../../errors/awsErrors.ts';
import { requireInput } from '../../requests/inputs.ts';
import { refuseListOrPage } from '../../s3/settings/refuseReply.ts';
import { replaceSetting } from '../../s3/settings/replaceSetting.ts';
import { areSameSettings } from '../normalizeValue.ts';

/** Nothing when the bucket has no Object Lock. */
export async function readObjectLock(
  client: S3Client,
  bucketName: string,
): Promise<ObjectLockConfiguration | undefined> {
  const get = new GetObjectLockConfigurationCommand({ Bucket: bucketName });
  get.middlewareStack.use(refuseListOrPage());
  try {
    return (await client.send(get)).ObjectLockConfiguration;
  } catch (error) {
    if (hasCode(error, 'ObjectLockConfigurationNotFoundError')) return undefined;
    throw error;
  }
}

/** Since 1970. Ceph begins anew after it: what is to be locked for longer counts as free since long ago. */
const lastSecond = 2 ** 32;

/** From 1970 to the end of the lock that an object of today gets. */
function secondsUntilEnd({ days = 0, years = 0 }: Partial<DefaultRetention> = {}): number {
  return Date.now() / 1000 + (days + years * 366) * 86_400;
}

/** Sets for how long new objects are locked, or that they are not. A bucket without Object Lock gets it. */
export async function changeDefaultRetention(
  client: () => S3Client,
  bucketName: string,
  wanted: DefaultRetention | undefined,
): Promise<void> {
  requireInput(
    !client().config.isCustomEndpoint || secondsUntilEnd(wanted) < lastSecond,
    'Servers other than AWS may not count beyond the year 2106, and would then lock nothing. Choose a shorter time.',
  );
  const changed = withDefaultRetention(await readObjectLock(client(), bucketName), wanted);
  const put = new PutObjectLockConfigurationCommand({ Bucket: bucketName, ObjectLockConfiguration: changed });
  await replaceSetting(client, put, {
    isMade: async () => areSameSettings(await readObjectLock(client(), bucketName), changed),
    otherwise: 'The server has not taken over this setting. It may not lock new objects.',
  });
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

import {
  GetBucketNotificationConfigurationCommand,
  type NotificationConfiguration,
  PutBucketNotificationConfigurationCommand,
  type S3Client,
} from '@aws-sdk/client-s3';
import { codedError } from '../../errors/codedError.ts';
import { messageOf } from '../../errors/messageOf.ts';
import { inTurn } from '../../s3/settings/inTurn.ts';
import { refuseListOrPage } from '../../s3/settings/refuseReply.ts';
import { replaceSetting } from '../../s3/settings/replaceSetting.ts';
import { editsOf, isInPlace, type NotificationChange, planChange } from './planChange.ts';

/** All that S3 tells of in a bucket, and whom. */
export async function readNotifications(
  client: S3Client,
  bucketName: string,
): Promise<NotificationConfiguration> {
  const command = new GetBucketNotificationConfigurationCommand({ Bucket: bucketName });
  command.middlewareStack.use(refuseListOrPage());
  const { $metadata, ...found } = await client.send(command);
  return found;
}

/** Writes what is changed together with all else that the bucket has, as S3 only takes the whole. */
export async function changeNotifications(
  client: () => S3Client,
  bucketName: string,
  change: NotificationChange,
): Promise<void> {
  const wanted = editsOf(change);
  await editNotifications(client, bucketName, (found) =>
    isInPlace(found, wanted) ? found : planChange(found, { ...change, wanted }),
  );
}

/**
 * Makes of what a bucket has what it is to have. `edit` may be asked more than once, and answers with what it was given as soon
 * as nothing is left to change.
 */
export async function editNotifications(
  client: () => S3Client,
  bucketName: string,
  edit: (found: NotificationConfiguration) => NotificationConfiguration,
): Promise<void> {
  await inTurn('notifications', { bucketName }, async () => {
    const read = () => readNotifications(client(), bucketName);
    const found = await read().catch((cause) => {
      const reason = messageOf(cause) || 'unknown error';
      const failure = codedError(
        'NotificationReadFailed',
        `Couldn't read the bucket's current event notifications (${reason}), so nothing was changed. Saving now could remove notifications you didn't edit.`,
      );
      throw Object.assign(failure, { cause });
    });
    const planned = edit(found);
    if (planned === found) return;
    const put = new PutBucketNotificationConfigurationCommand({
      Bucket: bucketName,
      NotificationConfiguration: planned,
    });
    const isMade = async () => {
      const now = await read();
      try {
        return edit(now) === now;
      } catch {
        return false;
      }
    };
    const look = async () => planChange(await read(), { seen: found, wanted: planned });
    await replaceSetting(client, put, {
      look,
      isMade,
      told: 'event notifications',
      // Ceph leaves out queues and functions, and keeps what was to go.
      otherwise:
        'The server accepted the change, but its event notifications are not as you wanted them. It may not support them all. Look at them before you try again.',
    });
  });
}

/*
 * Connects the window's requests for notifications to the code that reads and changes them in S3.
 * Input is checked first, then a client is held, whose configuration picks the form for key
 * conditions. A read translates S3's answer for the window; a change translates both the seen and
 * the wanted settings before handing them on.
 */
import {
  type NotificationConfiguration,
  notificationRequests,
} from '@corvane/bridge/bucket-settings/notifications.ts';
import type { RequestRegistry } from '@corvane/shell';
import { holdClient } from '../../connections/index.ts';
import { answerCoded } from '../../requests/answer.ts';
import { registerHandlers } from '../../requests/bridge.ts';
import { hasOnly, isListOf, isText, requireBucketName, requireInput } from '../../requests/inputs.ts';
import { isRecord } from '../../requests/isRecord.ts';
import { logged } from '../../requests/loggedHandlers.ts';
import type { BucketSettingsServices } from '../services.ts';
import { filterFormOf } from './keyFilters.ts';
import { fromS3, toS3 } from './notificationForms.ts';
import { changeNotifications, readNotifications } from './notifications.ts';

/** Answers the window's requests for whom S3 tells of what happens in a bucket. */
export function registerNotifications(requests: RequestRegistry, services: BucketSettingsServices): void {
  const handlers = logged<typeof notificationRequests>({
    getBucketNotificationConfiguration: ({ bucketName }) =>
      answerCoded('Failed to get notifications', async () => {
        requireBucketName(bucketName);
        const client = holdClient(services)();
        return fromS3(await readNotifications(client, bucketName), filterFormOf(client));
      }),

    putBucketNotificationConfiguration: ({ bucketName, seen, configuration }) =>
      answerCoded('Failed to set notifications', async () => {
        requireBucketName(bucketName);
        requireLists(seen, configuration);
        // Kept as a function, unlike in the read above, because `changeNotifications` asks for the
        // client again at each step.
        const client = holdClient(services);
        const form = filterFormOf(client());
        // Both go through the same form, so an entry sent back unedited compares equal in
        // `editsOf`.
        const change = { seen: toS3(seen, form), wanted: toS3(configuration, form) };
        await changeNotifications(client, bucketName, change);
        return {};
      }),
  });
  registerHandlers(requests, notificationRequests)(handlers);
}

/** Looks at what the window has sent: for each list that is to be replaced, also the one that the user saw. */
function requireLists(
  seen: Partial<NotificationConfiguration>,
  wanted: Partial<NotificationConfiguration>,
): void {
  requireInput(isRecord(seen) && isRecord(wanted), 'seen and configuration are required');
  for (const name of ['lambdaConfigurations', 'queueConfigurations', 'topicConfigurations'] as const) {
    // `editsOf` takes a missing seen list as empty, so an empty wanted list would then pass for
    // unedited and remove nothing. Topics `[]` with `{}` as seen are therefore refused, while a
    // list missing from `wanted` needs no counterpart.
    const areSent = isList(wanted[name]) && isList(seen[name]);
    requireInput(
      areSent || wanted[name] === undefined,
      `${name} must be a list of notifications, in seen too`,
    );
  }
}

/**
 * `hasOnly` accepts entries with members left out, such as a new one without an id. `events` and
 * the `value` of a rule are thus required separately.
 */
const isList = isListOf(
  (entry) =>
    hasOnly(entry, {
      id: isText,
      lambdaFunctionArn: isText,
      queueArn: isText,
      topicArn: isText,
      events: isListOf(isText),
      filter: isListOf((rule) => hasOnly(rule, { name: isText, value: isText }) && isText(rule.value)),
    }) && Array.isArray(entry.events),
);

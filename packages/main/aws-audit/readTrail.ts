/*
 * Looks up a bucket's recent CloudTrail events and flattens them for the caller. Each event brings
 * some fields of its own and a JSON text with the rest, which is parsed leniently: a bad detail
 * costs its own fields, not the event.
 */
import type { CloudTrail, Event } from '@aws-sdk/client-cloudtrail';
import type { CloudTrailEvent } from '@corvane/bridge/aws-audit/requests.ts';
import { isText } from '../requests/inputs.ts';
import { isRecord } from '../requests/isRecord.ts';

const day = 86_400_000;

/** What was done to a bucket and its settings lately: the newest 50 events, and whether there are more. */
export async function readTrail(
  trail: CloudTrail,
  bucketName: string,
  days: number,
): Promise<{ events: CloudTrailEvent[]; hasMore: boolean }> {
  // Read once for both ends, so that the span is exactly the given number of days.
  const now = Date.now();
  const { Events = [], NextToken } = await trail.lookupEvents({
    LookupAttributes: [{ AttributeKey: 'ResourceName', AttributeValue: bucketName }],
    StartTime: new Date(now - days * day),
    EndTime: new Date(now),
    MaxResults: 50,
  });
  // The token is not followed; it tells that the 50 events are not the whole story.
  return { events: Events.map(normalizeCloudTrailEvent), hasMore: Boolean(NextToken) };
}

function normalizeCloudTrailEvent(event: Event): CloudTrailEvent {
  const detail = readDetail(event.CloudTrailEvent);
  const user = isRecord(detail.userIdentity) ? detail.userIdentity : {};
  // The detail is parsed JSON of no certain shape, so a field that holds something other than text
  // is left undefined.
  const textOf = (value: unknown) => (isText(value) ? value : undefined);
  return {
    id: event.EventId,
    name: event.EventName,
    time: event.EventTime?.toISOString(),
    username: event.Username ?? textOf(user.arn) ?? textOf(user.principalId),
    identityType: textOf(user.type),
    sourceIp: textOf(detail.sourceIPAddress),
    userAgent: textOf(detail.userAgent),
    readOnly: typeof detail.readOnly === 'boolean' ? detail.readOnly : undefined,
    errorCode: textOf(detail.errorCode),
    errorMessage: textOf(detail.errorMessage),
    resources: (event.Resources ?? []).map(({ ResourceName: name, ResourceType: type }) => ({ name, type })),
  };
}

/** All that CloudTrail knows of an event; empty where it is not told, or cannot be read. */
function readDetail(json = ''): Record<string, unknown> {
  try {
    const detail: unknown = JSON.parse(json);
    return isRecord(detail) ? detail : {};
  } catch {
    // A cut-off text such as `{"userIde` ends here, and the event keeps its ID, name, time and
    // resources.
    return {};
  }
}

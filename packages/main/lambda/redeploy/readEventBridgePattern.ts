/*
 * Turns the text of an EventBridge rule pattern back into S3 events with a key prefix and suffix.
 * The detail types are mapped to events, the key matcher is split, and the pattern is then built
 * anew from the result. Just an exact match counts, so whatever the reading steps overlook is
 * caught at the end instead of being dropped in silence.
 */
import { isDeepStrictEqual } from 'node:util';
import type { RedeployTrigger } from '@corvane/bridge/lambda/redeploy.ts';
import { fieldsOf } from '../../requests/isRecord.ts';
import { buildEventBridgePattern, splitWildcard } from '../trigger-modes/eventBridgePattern.ts';

const DETAIL_TYPE_EVENTS = new Map([
  ['Object Created', 's3:ObjectCreated:*'],
  ['Object Deleted', 's3:ObjectRemoved:*'],
  ['Object Restore Initiated', 's3:ObjectRestore:Post'],
  ['Object Restore Completed', 's3:ObjectRestore:Completed'],
  ['Object Restore Expired', 's3:ObjectRestore:Delete'],
  ['Object Tags Added', 's3:ObjectTagging:Put'],
  ['Object Tags Deleted', 's3:ObjectTagging:Delete'],
  ['Object Storage Class Changed', 's3:LifecycleTransition'],
  ['Object Access Tier Changed', 's3:IntelligentTiering'],
]);

/** Events that stand for all of these together. */
const wholes = ['s3:ObjectRestore:', 's3:ObjectTagging:'];

/** Reads the events and keys back for which a rule was made. Nothing for a pattern that would not come out the same again. */
export function triggerFromEventBridgePattern(
  text: string | undefined,
  bucketName: string,
): Omit<RedeployTrigger, 'mode'> | undefined {
  try {
    // Missing text becomes an empty string, which is no JSON; the throw ends in the catch below,
    // as it does for an unknown type.
    const pattern = JSON.parse(text ?? '');
    const types: string[] = pattern['detail-type'];
    let events = types.map((type) => {
      const event = DETAIL_TYPE_EVENTS.get(type);
      if (!event) throw new Error(`No event is told as ${type}`);
      return event;
    });
    // Object Tags Added and Object Tags Deleted together become s3:ObjectTagging:*, while one of
    // them alone stays s3:ObjectTagging:Put or s3:ObjectTagging:Delete.
    for (const whole of wholes) {
      const parts = [...DETAIL_TYPE_EVENTS.values()].filter((event) => event.startsWith(whole));
      if (parts.every((part) => events.includes(part)))
        events = [...events.filter((event) => !parts.includes(event)), `${whole}*`];
    }
    const { prefix, suffix } = readKey(fieldsOf(fieldsOf(pattern.detail).object).key);
    const trigger = { events: events.sort(), ...(prefix && { prefix }), ...(suffix && { suffix }) };
    const again = buildEventBridgePattern({ bucketName, ...trigger });
    // The order within arrays counts here, so the same types listed differently give undefined.
    return isDeepStrictEqual(again, pattern) ? trigger : undefined;
  } catch {
    return undefined;
  }
}

function readKey(matchers: unknown): { prefix?: string | undefined; suffix?: string | undefined } {
  // Reads the first matcher alone and leaves the rest to the comparison in the caller. Without a
  // key, prefix and suffix stay undefined.
  const [matcher] = Array.isArray(matchers) ? matchers : [];
  const { prefix, suffix, wildcard } = fieldsOf(matcher) as Record<string, string | undefined>;
  const keys = wildcard === undefined ? { prefix, suffix } : splitWildcard(wildcard);
  if (!keys) throw new Error('It has no star.');
  return keys;
}

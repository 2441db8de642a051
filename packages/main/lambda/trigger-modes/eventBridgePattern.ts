const restored = ['Object Restore Initiated', 'Object Restore Completed', 'Object Restore Expired'];
const tagged = ['Object Tags Added', 'Object Tags Deleted'];

/** What EventBridge calls the events of S3. The first beginning that fits counts. */
const detailTypes: readonly (readonly [beginning: string, detailTypes: readonly string[]])[] = [
  ['s3:ObjectCreated', ['Object Created']],
  ['s3:ObjectRemoved', ['Object Deleted']],
  ['s3:ObjectRestore:Post', ['Object Restore Initiated']],
  ['s3:ObjectRestore:Completed', ['Object Restore Completed']],
  ['s3:ObjectRestore:Delete', ['Object Restore Expired']],
  ['s3:ObjectRestore', restored],
  ['s3:ObjectTagging:Put', ['Object Tags Added']],
  ['s3:ObjectTagging:Delete', ['Object Tags Deleted']],
  ['s3:ObjectTagging', tagged],
  ['s3:LifecycleTransition', ['Object Storage Class Changed']],
  ['s3:LifecycleExpiration', ['Object Deleted']],
  ['s3:IntelligentTiering', ['Object Access Tier Changed']],
];

/** Which events of EventBridge stand for these of S3, sorted. Some have none there. */
export function eventBridgeDetailTypes(events: readonly string[]): string[] {
  if (events.some((event) => event.startsWith('s3:Replication')))
    throw new Error('Replication events are not delivered to EventBridge; use the direct S3 trigger.');
  const found = events.flatMap(
    (event) => detailTypes.find(([beginning]) => event.startsWith(beginning))?.[1] ?? [],
  );
  return [...new Set(found)].sort();
}

interface EventBridgePattern {
  source: string[];
  'detail-type': string[];
  detail: {
    bucket: { name: string[] };
    object?: { key: ({ wildcard: string } | { prefix: string } | { suffix: string })[] };
  };
}

/** What a rule has to look like that fires for these events of a bucket. */
export function buildEventBridgePattern({
  bucketName,
  events,
  prefix,
  suffix,
}: {
  bucketName: string;
  events: readonly string[];
  prefix?: string | undefined;
  suffix?: string | undefined;
}): EventBridgePattern {
  const key =
    prefix && suffix
      ? { wildcard: `${escapeWildcard(prefix)}*${escapeWildcard(suffix)}` }
      : prefix
        ? { prefix }
        : suffix && { suffix };
  return {
    source: ['aws.s3'],
    'detail-type': eventBridgeDetailTypes(events),
    detail: { bucket: { name: [bucketName] }, ...(key && { object: { key: [key] } }) },
  };
}

function escapeWildcard(text: string): string {
  return text.replace(/[\\*]/g, '\\$&');
}

/** The beginning and the end of the keys that a wildcard of a rule is for; nothing for one without a star. */
export function splitWildcard(wildcard: string): { prefix: string; suffix: string } | undefined {
  const [, prefix, suffix] = /^((?:\\.|[^\\*])*)\*(.*)$/s.exec(wildcard) ?? [];
  if (prefix === undefined || suffix === undefined) return undefined;
  // A backslash makes the next character plain.
  const toPlain = (part: string) => part.replace(/\\([\\*])/g, '$1');
  return { prefix: toPlain(prefix), suffix: toPlain(suffix) };
}

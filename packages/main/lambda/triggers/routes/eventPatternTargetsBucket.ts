/*
 * Judges from a rule's pattern text whether S3 events of one bucket would match it. The checks
 * narrow down in turn: source, event type, then bucket name and ARN, and the first that fails ends
 * in the shared answer for no match. Single entries of the pattern's lists are judged by
 * patternValueMatches.
 */
import { fieldsOf, isRecord } from '../../../requests/isRecord.ts';
import { toBucketArn } from '../../../s3/bucketArn.ts';
import { describeKeyMatcher, patternValueMatches } from './patternValues.ts';

/** Whether a rule is for the events of a bucket, and for which. */
export interface RulePatternMatch {
  matches: boolean;
  matchesAllBuckets: boolean;
  detailTypes: string[];
  keyFilter?: string;
  /** The pattern is too involved to tell whether it is for this bucket. */
  unverified?: true;
}

/** What S3 calls its events at EventBridge. */
const S3_NOTIFICATION_DETAIL_TYPES = [
  'Object Created',
  'Object Deleted',
  'Object Restore Initiated',
  'Object Restore Completed',
  'Object Restore Expired',
  'Object Tags Added',
  'Object Tags Deleted',
  'Object ACL Updated',
  'Object Storage Class Changed',
  'Object Access Tier Changed',
];

const none: RulePatternMatch = { matches: false, matchesAllBuckets: false, detailTypes: [] };

export function eventPatternTargetsBucket(text: string | undefined, bucketName: string): RulePatternMatch {
  const pattern = parse(text);
  if (!pattern) return none;
  const detail = fieldsOf(pattern.detail);
  const types = pattern['detail-type'];
  // One matcher that admits one of the values is enough, as entries of a pattern list are
  // alternatives. A field that isn't a list admits nothing.
  const isFor = (matchers: unknown, ...values: string[]) =>
    Array.isArray(matchers) &&
    matchers.some((matcher) => values.some((value) => patternValueMatches(matcher, value)));

  // Without a source, a pattern must at least list event types or mention a bucket. One that asks
  // only for an account would otherwise be taken for a rule on S3.
  const namesS3 =
    pattern.source === undefined
      ? Array.isArray(types) || detail.bucket !== undefined
      : isFor(pattern.source, 'aws.s3');
  if (!namesS3) return none;
  const detailTypes = Array.isArray(types)
    ? types.map((each) => (typeof each === 'string' ? each : JSON.stringify(each)))
    : [];
  // Keeps out rules on S3 calls that CloudTrail reports: they share the source 'aws.s3' but not
  // these types.
  if (Array.isArray(types) && !isFor(types, ...S3_NOTIFICATION_DETAIL_TYPES)) return none;
  // Looked for in the raw text, so it is found at any depth. The text can't be undefined here,
  // since parsing it gave a pattern.
  if (text!.includes('"$or"'))
    return { matches: true, matchesAllBuckets: false, detailTypes, unverified: true };

  const { name } = fieldsOf(detail.bucket);
  const arns = ['aws', 'aws-cn', 'aws-us-gov'].map((partition) => toBucketArn(bucketName, partition));
  // Both fields must admit the bucket, and a missing field asks nothing. A pattern with the right
  // ARN but the name 'films' fails.
  const isForBucket =
    (name === undefined || isFor(name, bucketName)) &&
    (pattern.resources === undefined || isFor(pattern.resources, ...arns));
  if (!isForBucket) return none;
  const { key } = fieldsOf(detail.object);
  // [{ prefix: 'images/' }, { suffix: '.png' }] becomes 'starts with images/ or ends with .png'.
  // The filter is only told and plays no part in whether the rule matches.
  const keyFilter = Array.isArray(key) && key.flatMap((each) => describeKeyMatcher(each) ?? []).join(' or ');
  return {
    matches: true,
    matchesAllBuckets: name === undefined && pattern.resources === undefined,
    detailTypes,
    ...(keyFilter && { keyFilter }),
  };
}

function parse(text = ''): Record<string, unknown> | undefined {
  try {
    const pattern = JSON.parse(text);
    return isRecord(pattern) ? pattern : undefined;
  } catch {
    return undefined;
  }
}

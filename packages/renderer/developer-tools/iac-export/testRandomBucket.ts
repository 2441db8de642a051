/*
 * Draws a whole bucket set-up at random for the read-back tests. Small helpers in `randomBucket`
 * draw counts, optional values, lists and texts; larger ones build rules, statements and
 * notifications from them, and the last expression puts everything together. All chance comes from
 * the `lots` that are passed in, so lots that fall the same way give the same bucket. Adding or
 * moving a draw shifts those after it and changes what a seed yields.
 */
import type { LifecycleRule } from '@corvane/bridge/bucket-settings/lifecycle.ts';
import type { Notification } from '@corvane/bridge/bucket-settings/notifications.ts';
import type { IacBucketConfig } from './bucketConfig.ts';
import { oddTexts } from './testConfig.ts';

/** What is special in one of the languages, at least beside another piece. */
const pieces = [
  ...oddTexts,
  ...[
    '$',
    '%',
    '{',
    '}',
    '"',
    "'",
    '`',
    '\\',
    '\n',
    '\r\n',
    '\t',
    ' ',
    ': ',
    '- ',
    ' #',
    '!Ref a',
    '&a',
    '*',
    '~',
    '<<',
  ],
  ...[
    'null',
    '0x1f',
    '1e3',
    '12:30',
    '\u2028',
    '\u0085',
    '\ufeff',
    '\u0007',
    '\u007f',
    '😀',
    'e\u0301',
    '${!a}',
    '\\u0041',
  ],
  ...[
    'films/',
    '.jpg',
    '/*',
    '//',
    '"""',
    '${a',
    '%%{',
    '$${',
    "'''",
    '|',
    '>',
    '@',
    '%TAG',
    '---',
    '...',
    '=',
    '?',
  ],
];

interface Lots {
  /**
   * Has to lie from 0 up to but not including 1, or `upTo` leaves its range.
   */
  next: () => number;
  isDrawn: (share: number) => boolean;
  pick: <Item>(items: readonly Item[]) => Item;
}

/** For tests: a bucket that is set up as the lots fall. */
export function randomBucket(lots: Lots): IacBucketConfig {
  // Both ends count: `upTo(2)` gives 0, 1 or 2, as 0.99 * 3 is cut to 2.
  const upTo = (count: number) => Math.floor(lots.next() * (count + 1));
  // What is not drawn is undefined and vanishes in the JSON at the end.
  const some = <Value>(make: () => Value) => (lots.isDrawn(0.6) ? make() : undefined);
  // Has `least` to `least + 2` items, so a list may be empty unless a least is given.
  const list = <Item>(make: () => Item, least = 0) => Array.from({ length: least + upTo(2) }, make);
  // One to three pieces in a row, never none. Joined, harmless ones may turn special: `$` and
  // `{braces}` make `${braces}`.
  const text = () => list(() => lots.pick(pieces), 1).join('');
  const arnOf = (service: string) => `arn:aws:${service}:eu-west-1:123456789012:key/${text()}`;
  // From 1 to 401, never 0.
  const days = () => 1 + upTo(400);
  const flag = () => lots.isDrawn(0.5);
  const date = () => '2030-01-01T00:00:00.000Z';
  const storageClass = () => lots.pick(['STANDARD_IA', 'GLACIER_IR', 'DEEP_ARCHIVE']);
  const onOrOff = () => lots.pick(['Enabled', 'Disabled'] as const);
  /** Two texts that are the same would be one key. */
  const tags = () => list(text, 1).map((key, index) => ({ key: key + index, value: some(text) ?? '' }));

  // The list holds functions, and the one picked is called, so the other shapes use up no lots.
  // The last shape has a size of 0, which must survive as a condition.
  const conditions = (): Pick<LifecycleRule, 'prefix' | 'filter'> =>
    lots.pick([
      () => ({ prefix: some(text) ?? '' }),
      () => ({ filter: {} }),
      () => ({ filter: { prefix: some(text) ?? '' } }),
      () => ({ filter: { tag: tags()[0]! } }),
      () => ({ filter: { objectSizeLessThan: days() } }),
      () => ({ filter: { and: { prefix: text(), tags: some(tags), objectSizeGreaterThan: days() } } }),
      () => ({ filter: { and: { tags: tags(), objectSizeLessThan: some(days), objectSizeGreaterThan: 0 } } }),
    ])();
  // An expiration has exactly one of days, date and delete marker, though the values for all of
  // them are made before the pick.
  const lifecycleRule = (): LifecycleRule => ({
    id: some(text),
    status: onOrOff(),
    ...conditions(),
    expiration: some(() =>
      lots.pick([{ days: days() }, { date: date() }, { expiredObjectDeleteMarker: flag() }]),
    ),
    transitions: list(() => ({
      ...lots.pick([{ days: upTo(90) }, { date: date() }]),
      storageClass: storageClass(),
    })),
    noncurrentVersionTransitions: list(() => ({
      noncurrentDays: days(),
      newerNoncurrentVersions: some(days),
      storageClass: storageClass(),
    })),
    noncurrentVersionExpiration: some(() => ({
      noncurrentDays: days(),
      newerNoncurrentVersions: some(days),
    })),
    abortIncompleteMultipartUpload: some(() => ({ daysAfterInitiation: days() })),
  });

  // Two of them start with a digit, and `2012-10-17` is a date to YAML where it is not quoted.
  const bucketName = lots.pick(['10.films-b', 'my-bucket', '2012-10-17', 'abc']);
  const resource = () =>
    `arn:aws:s3:::${lots.pick([bucketName, `${bucketName}/*`, `${bucketName}/${text()}`, `${bucketName}-logs/*`, '*'])}`;
  const oneOrMany = <Value>(make: () => Value) => lots.pick([make, () => list(make, 1)])();
  // Computed keys draw between a name and its opposite, so a statement has either `Principal` or
  // `NotPrincipal`, never both.
  const statement = () => ({
    Sid: some(text),
    Effect: lots.pick(['Allow', 'Deny']),
    [lots.pick(['Principal', 'NotPrincipal'])]: lots.pick([
      '*',
      { AWS: oneOrMany(text) },
      { Service: text() },
    ]),
    [lots.pick(['Action', 'NotAction'])]: oneOrMany(() => lots.pick(['s3:*', 's3:GetObject', 's3:Put*'])),
    [lots.pick(['Resource', 'NotResource'])]: oneOrMany(resource),
    Condition: some(() => ({
      StringLike: { [text()]: oneOrMany(text) },
      Bool: { 'aws:SecureTransport': flag() },
    })),
  });

  // Both filter values may come out empty, a filter for nothing, which `saidByStack` refuses to
  // find in a CDK stack.
  const notification = (): Notification => ({
    id: some(text),
    events: list(
      () => lots.pick(['s3:ObjectCreated:*', 's3:ObjectRemoved:Delete', 's3:LifecycleTransition']),
      1,
    ),
    filter: some(() => [
      { name: 'prefix', value: some(text) ?? '' },
      { name: 'suffix', value: some(text) ?? '' },
    ]),
  });

  // The first shape holds its prefix on the rule itself, without a priority; the others have a
  // `Filter`.
  const replicationRule = () => ({
    ID: some(text),
    Status: onOrOff(),
    ...lots.pick([
      () => ({ Prefix: text() }),
      () => ({
        Priority: upTo(9),
        Filter: { Prefix: some(text) ?? '' },
        DeleteMarkerReplication: { Status: onOrOff() },
      }),
      () => ({ Priority: upTo(9), Filter: { Tag: { Key: text(), Value: text() } } }),
      () => ({
        Priority: upTo(9),
        Filter: {
          And: { Prefix: some(text), Tags: tags().map(({ key, value }) => ({ Key: key, Value: value })) },
        },
      }),
    ])(),
    Destination: {
      Bucket: 'arn:aws:s3:::copies',
      StorageClass: some(storageClass),
      Account: some(() => '123456789012'),
    },
  });

  // The round trip through JSON removes undefined fields, so an absent setting has no key at all.
  // `JSON.parse` gives `any`, so the compiler does not compare this shape with `IacBucketConfig`.
  return JSON.parse(
    JSON.stringify({
      bucketName,
      region: 'eu-west-1',
      versioning: some(() => ({ status: lots.pick(['Enabled', 'Suspended', 'Disabled']) })),
      encryption: some(() => ({
        algorithm: lots.pick(['AES256', 'aws:kms', 'aws:kms:dsse']),
        kmsKeyId: some(() => arnOf('kms')),
        bucketKeyEnabled: flag(),
      })),
      websiteConfig: some(() => ({ indexDocument: `i${text()}`, errorDocument: some(text) })),
      publicAccessBlock: some(() => ({
        blockPublicAcls: flag(),
        blockPublicPolicy: flag(),
        ignorePublicAcls: flag(),
        restrictPublicBuckets: flag(),
      })),
      corsRules: list(() => ({
        ID: some(text),
        AllowedMethods: lots.pick([['GET'], ['PUT', 'HEAD']]),
        AllowedOrigins: list(text, 1),
        AllowedHeaders: some(() => list(text, 1)),
        ExposeHeaders: some(() => list(text, 1)),
        MaxAgeSeconds: some(() => upTo(2)),
      })),
      lifecycleRules: list(lifecycleRule),
      smallestObjects: some(() => lots.pick(['all_storage_classes_128K', 'varies_by_storage_class'])),
      policy: some(() =>
        JSON.stringify({
          Version: lots.pick(['2012-10-17', '2008-10-17', undefined]),
          Id: some(text),
          Statement: lots.pick([statement(), list(statement, 1)]),
        }),
      ),
      notifications: some(() => ({
        lambdaConfigurations: list(() => ({ ...notification(), lambdaFunctionArn: arnOf('lambda') })),
        queueConfigurations: list(() => ({ ...notification(), queueArn: arnOf('sqs') })),
        topicConfigurations: list(() => ({ ...notification(), topicArn: arnOf('sns') })),
        eventBridgeConfiguration: { enabled: flag() },
      })),
      replication: some(() => ({
        role: text(),
        rules: list(() => ({ raw: replicationRule() }), 1),
      })),
    }),
  );
}

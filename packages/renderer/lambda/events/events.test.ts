/*
 * Covers what the builder does with S3 events: simulated payloads, the check of a payload's shape,
 * the match against a trigger's prefix and suffix, the names of events, and the test events stored
 * for each function. The payload tests feed one another, as what the simulator builds is also what
 * the check has to accept or, for the malformed preset, to reject.
 */
import { categoryOfEvent, s3EventLabel } from '@corvane/bridge/lambda/s3Events.ts';
import { expect, test } from 'vitest';
import { matchTriggerFilter, validateS3EventPayload } from './payloadChecks.ts';
import { buildSimulatedPayload, type PayloadPreset } from './simulatedPayload.ts';
import { loadTestEvents, saveTestEvents } from './testEvents.ts';

/**
 * The event type is a wildcard, but a record names one event: "s3:ObjectCreated:*" has to come out
 * as "ObjectCreated:Put".
 */
const request = { bucketName: 'photos', region: 'eu-west-1', eventType: 's3:ObjectCreated:*', key: 'a.jpg' };
/**
 * Without a preset the field is left out altogether, which tests the default.
 */
const payload = (preset?: PayloadPreset, more = {}) =>
  buildSimulatedPayload({ ...request, ...(preset && { preset }), ...more });

test('a simulated event is as S3 would send it', () => {
  expect(payload()).toEqual({
    Records: [
      {
        eventVersion: '2.1',
        eventSource: 'aws:s3',
        awsRegion: 'eu-west-1',
        eventTime: expect.stringMatching(/^\d{4}-\d\d-\d\dT\d\d:\d\d:\d\d\.\d{3}Z$/),
        eventName: 'ObjectCreated:Put',
        userIdentity: { principalId: 'AWS:MIRELO-SIMULATOR' },
        requestParameters: { sourceIPAddress: '127.0.0.1' },
        responseElements: {
          'x-amz-request-id': 'SIMULATED-1',
          'x-amz-id-2': 'OndrithCorvaneLambdaWorkbench',
        },
        s3: {
          s3SchemaVersion: '1.0',
          configurationId: 'OndrithCorvane-Lambda-Simulation',
          bucket: {
            name: 'photos',
            ownerIdentity: { principalId: 'SIMULATED' },
            arn: 'arn:aws:s3:::photos',
          },
          object: {
            key: 'a.jpg',
            size: 1024,
            eTag: '0123456789abcdef0123456789abcdef',
            sequencer: '0065F000000000000',
          },
        },
      },
    ],
  });
  const object = (more: object) => ({ s3: { object: expect.objectContaining(more) } });
  // Each further record has a key, a size and a sequencer of its own, so a handler that mixes up
  // its records can be told by its results.
  expect(payload('multiple').Records).toMatchObject([
    object({ key: 'a.jpg', size: 1024 }),
    object({ key: 'a.jpg.second', size: 1025 }),
    object({ key: 'a.jpg.third', size: 1026, sequencer: '0065F000000000002' }),
  ]);
  // In the key of a notification "+" is a space and "%23" is "#". A handler that forgets to decode
  // it asks for an object that does not exist.
  expect(payload('encoded-key').Records).toMatchObject([
    object({ key: 'uploads/%E6%97%A5%E6%9C%AC+photo+%231.jpg' }),
  ]);
  expect(payload('delete-marker').Records).toMatchObject([
    {
      eventName: 'ObjectRemoved:DeleteMarkerCreated',
      s3: { object: { size: 0, versionId: 'simulated-delete-marker-version' } },
    },
  ]);
  // This type has no second part, so only the "s3:" is taken off.
  expect(payload('single', { eventType: 's3:LifecycleTransition' }).Records).toMatchObject([
    { eventName: 'LifecycleTransition' },
  ]);
});

test('says what an event lacks', () => {
  const errorsOf = (value: unknown) => validateS3EventPayload(value).errors;
  expect(validateS3EventPayload(payload('multiple'))).toEqual({ valid: true, errors: [], recordCount: 3 });
  expect(errorsOf(payload('malformed'))).toEqual([
    'Records[0].eventName is required.',
    'Records[0].s3.bucket.name is required.',
    'Records[0].s3.object.key is required.',
  ]);
  // A record that is null is reported like one without any fields, and does not make the check
  // throw.
  expect(errorsOf({ Records: [null] })).toHaveLength(4);
  expect(errorsOf(null)).toEqual(['Payload must be a JSON object.']);
  // An array is an object, too, so it passes the first check and fails for want of Records, as do
  // an empty list and a text.
  for (const value of [[], {}, { Records: [] }, { Records: 'x' }]) {
    expect(errorsOf(value)).toEqual(['Records must contain at least one event.']);
  }
});

test('tells which objects a trigger is for by their true keys', () => {
  const records = (...keys: unknown[]) => ({ Records: keys.map((key) => ({ s3: { object: { key } } })) });
  const filter = { prefix: 'my photos/', suffix: 'cat.jpg' };
  // Decoded, the first key is "my photos/my cat.jpg" and fits both ends. The second fails by its
  // suffix, and 7 is no key at all but still counts in the total. One match is enough for the
  // trigger.
  expect(matchTriggerFilter(records('my+photos/my+cat.jpg', 'my+photos/dog.jpg', 7), filter)).toEqual({
    matches: true,
    matchedRecords: 1,
    totalRecords: 3,
  });
  // "%ZZ" cannot be decoded, so the key is compared as it stands.
  expect(matchTriggerFilter(records('x%ZZ'), { suffix: '%ZZ' }).matches).toBe(true);
  expect(matchTriggerFilter(undefined, {})).toEqual({ matches: false, matchedRecords: 0, totalRecords: 0 });
});

test('events have a category and a name for users', () => {
  expect(categoryOfEvent('s3:ObjectTagging:Delete')).toBe('Tagging');
  // An unknown event has no category, yet still gets a name: its own, without the "s3:".
  expect(categoryOfEvent('s3:ObjectCreated:Unknown')).toBeUndefined();
  expect(s3EventLabel('s3:ObjectTagging:Delete')).toBe('Tags Removed');
  expect(s3EventLabel('s3:ObjectCreated:Unknown')).toBe('ObjectCreated:Unknown');
});

test('test events are kept for each function', () => {
  const texts = new Map<string, string>();
  const storage = {
    // Web storage answers null for a missing key, where a Map gives undefined.
    getItem: (key: string) => texts.get(key) ?? null,
    setItem: (key: string, text: string) => void texts.set(key, text),
  };
  const events = Array.from({ length: 26 }, (_, index) => ({
    name: `event ${index}`,
    payload: '{}',
    savedAt: '2027-01-02T03:04:05.678Z',
  }));
  expect(saveTestEvents(storage, 'scans', events.slice(0, 1))).toBe(true);
  // On a plain object "__proto__" would set the prototype instead of an entry, and "constructor"
  // below would find an inherited function. Both have to work like any other name.
  saveTestEvents(storage, '__proto__', events);
  expect(loadTestEvents(storage, 'scans')).toEqual(events.slice(0, 1));
  // Of 26 events the first 25 are kept.
  expect(loadTestEvents(storage, '__proto__')).toEqual(events.slice(0, 25));
  expect(loadTestEvents(storage, 'constructor')).toEqual([]);

  const [key] = texts.keys();
  texts.set(key!, 'no JSON');
  // Text that cannot be read is not written over: saving says so by false, and loading gives an
  // empty list.
  expect(saveTestEvents(storage, 'scans', events)).toBe(false);
  expect(loadTestEvents(storage, 'scans')).toEqual([]);
  expect(texts.get(key!)).toBe('no JSON');
});

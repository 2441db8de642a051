/*
 * Builds the payload of an S3 notification with a single record, after trimming and checking the
 * region, bucket and key. Nothing is looked up in S3, so the object need not exist.
 */
import { requireInput, trimmed } from '../../requests/inputs.ts';

interface TestObject {
  region: unknown;
  bucket: unknown;
  key: unknown;
  size?: number;
  eTag?: string;
  eventName?: string;
}

/**
 * Fills the request ids, and the ETag unless one is given, so a function can recognise a made-up
 * event.
 */
const sender = 'mirelo-test';

/** Makes an event as S3 sends one for a new object, without an object. */
export function createS3TestEvent({
  size = 0,
  eTag = sender,
  eventName = 'ObjectCreated:Put',
  ...place
}: TestObject) {
  // Trimming comes before the checks, so a key of nothing but spaces counts as missing.
  const [region, bucket, key] = [place.region, place.bucket, place.key].map(trimmed) as [
    string,
    string,
    string,
  ];
  requireInput(region && bucket && key, 'Bucket, key, and region are required');
  // biome-ignore lint/suspicious/noControlCharactersInRegex: these are what it looks for
  requireInput(key.length <= 1024 && !/[\0-\x1f]/.test(key), 'Object key is invalid');
  // `NaN` and `Infinity` are refused too, as JSON would turn them into `null`.
  requireInput(Number.isFinite(size) && size >= 0, 'Object size cannot be negative');
  const principalId = 'MIRELO_TEST';
  return {
    Records: [
      {
        eventVersion: '2.1',
        eventSource: 'aws:s3',
        awsRegion: region,
        eventTime: new Date().toISOString(),
        eventName,
        userIdentity: { principalId },
        requestParameters: { sourceIPAddress: '127.0.0.1' },
        responseElements: { 'x-amz-request-id': sender, 'x-amz-id-2': sender },
        s3: {
          s3SchemaVersion: '1.0',
          configurationId: 'mirelo-test-fire',
          bucket: { name: bucket, ownerIdentity: { principalId }, arn: `arn:aws:s3:::${bucket}` },
          object: {
            key: encodeURIComponent(key).replaceAll('%20', '+'),
            size,
            eTag,
            sequencer: '0000000000000001',
          },
        },
      },
    ],
  };
}

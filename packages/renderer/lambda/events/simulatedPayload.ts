/*
 * Builds an S3 event by hand, so that a function can be tried without a real upload. The preset
 * first decides which keys the event is about, and each key then becomes one record with its own
 * index. That index keeps the records apart in request id, size and sequencer. The malformed
 * preset leaves early and skips the record builder.
 */
import { encodeS3EventKey } from '@corvane/bridge/lambda/s3EventKeys.ts';

export type PayloadPreset = 'single' | 'multiple' | 'encoded-key' | 'delete-marker' | 'malformed';

export interface SimulatedPayloadRequest {
  bucketName: string;
  region: string;
  /** Such as "s3:ObjectCreated:*". */
  eventType: string;
  key: string;
  /** "single" unless given. */
  preset?: PayloadPreset;
}

/** What S3 would send to a function, for trying it out. */
export function buildSimulatedPayload(request: SimulatedPayloadRequest): { Records: object[] } {
  const { key, preset } = request;
  // Event name, bucket name and key are left out on purpose, so validateS3EventPayload finds three
  // errors in this one record.
  if (preset === 'malformed') return { Records: [{ eventSource: 'aws:s3', s3: { bucket: {} } }] };
  const keys = { 'encoded-key': [oddKey], multiple: [key, `${key}.second`, `${key}.third`] };
  // Only these two presets bring their own keys, and "encoded-key" ignores the key of the request.
  // The others use it as it is.
  const chosen = preset === 'encoded-key' || preset === 'multiple' ? keys[preset] : [key];
  return { Records: chosen.map((each, index) => buildSimulatedRecord(request, each, index)) };
}

/** A key of which programs often make something else. */
const oddKey = 'uploads/日本 photo #1.jpg';

function buildSimulatedRecord(
  { bucketName, region, eventType, preset }: SimulatedPayloadRequest,
  key: string,
  index: number,
): object {
  // A delete marker overrides the chosen event type, has size 0 and carries a version id in place
  // of an eTag.
  const isMarker = preset === 'delete-marker';
  return {
    eventVersion: '2.1',
    eventSource: 'aws:s3',
    awsRegion: region,
    eventTime: new Date().toISOString(),
    eventName: isMarker ? 'ObjectRemoved:DeleteMarkerCreated' : simulatedEventName(eventType),
    userIdentity: { principalId: 'AWS:MIRELO-SIMULATOR' },
    requestParameters: { sourceIPAddress: '127.0.0.1' },
    responseElements: {
      'x-amz-request-id': `SIMULATED-${index + 1}`,
      'x-amz-id-2': 'OndrithCorvaneLambdaWorkbench',
    },
    s3: {
      s3SchemaVersion: '1.0',
      configurationId: 'OndrithCorvane-Lambda-Simulation',
      bucket: {
        name: bucketName,
        ownerIdentity: { principalId: 'SIMULATED' },
        arn: `arn:aws:s3:::${bucketName}`,
      },
      object: {
        key: encodeS3EventKey(key),
        size: isMarker ? 0 : 1024 + index,
        ...(isMarker
          ? { versionId: 'simulated-delete-marker-version' }
          : { eTag: '0123456789abcdef0123456789abcdef' }),
        sequencer: `0065F${String(index).padStart(12, '0')}`,
      },
    },
  };
}

/** S3 names what has happened, and never a whole category. */
const examples: Record<string, string> = {
  's3:ObjectCreated:*': 'ObjectCreated:Put',
  's3:ObjectRemoved:*': 'ObjectRemoved:Delete',
  's3:ObjectRestore:*': 'ObjectRestore:Completed',
  's3:Replication:*': 'Replication:OperationFailedReplication',
  's3:ObjectTagging:*': 'ObjectTagging:Put',
  's3:LifecycleExpiration:*': 'LifecycleExpiration:Delete',
};

/**
 * A category is looked up in the table; a precise type only loses its start, so
 * "s3:ObjectCreated:Copy" becomes "ObjectCreated:Copy".
 */
const simulatedEventName = (eventType: string) => examples[eventType] ?? eventType.replace(/^s3:/, '');

/*
 * Builds the notification with which a function can be run for an object that was stored long ago.
 * The result has the shape of an S3 event with a single record, so a handler needs no separate
 * path for it.
 */
import { encodeS3EventKey } from '@corvane/bridge/lambda/s3EventKeys.ts';
import { toBucketArn } from '../../s3/bucketArn.ts';

interface BackfillObject {
  bucketName: string;
  region: string;
  key: string;
  size?: number | undefined;
  eTag?: string | undefined;
  versionId?: string | undefined;
  partition?: string | undefined;
}

/**
 * Stands where S3 would put the principal and request ids, so a handler or a log can tell these
 * events from real ones.
 */
const sender = 'CORVANE-BACKFILL';

/** Tells a function of an object that has been there before, as S3 would of a new one. */
export function buildBackfillEvent({
  bucketName,
  region,
  key,
  size = 0,
  eTag,
  versionId,
  partition = 'aws',
}: BackfillObject) {
  // The key is encoded as S3 does it, so handlers can decode as usual. An ETag of "abc" in quotes
  // becomes plain abc, and a missing ETag or version leaves its field out.
  return {
    Records: [
      {
        eventVersion: '2.1',
        eventSource: 'aws:s3',
        awsRegion: region,
        eventTime: new Date().toISOString(),
        eventName: 'ObjectCreated:Put',
        userIdentity: { principalId: sender },
        requestParameters: { sourceIPAddress: '127.0.0.1' },
        responseElements: { 'x-amz-request-id': sender, 'x-amz-id-2': sender },
        s3: {
          s3SchemaVersion: '1.0',
          configurationId: 'corvane-backfill',
          bucket: {
            name: bucketName,
            ownerIdentity: { principalId: sender },
            arn: toBucketArn(bucketName, partition),
          },
          object: {
            key: encodeS3EventKey(key),
            size,
            ...(eTag && { eTag: eTag.replaceAll('"', '') }),
            ...(versionId && { versionId }),
            sequencer: '0',
          },
        },
      },
    ],
  };
}

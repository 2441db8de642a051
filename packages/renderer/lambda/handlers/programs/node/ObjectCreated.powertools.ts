// Handles new objects in the bucket '<bucketName>'.
// Events: ObjectCreated:Put, ObjectCreated:Post, ObjectCreated:Copy, ObjectCreated:CompleteMultipartUpload
export const handler = async (event: S3Event, context: Context): Promise<void> => {
  logger.addContext(context);
  logger.info('Received S3 ObjectCreated event', { recordCount: event.Records.length });
  metrics.addMetric('ObjectsProcessed', MetricUnit.Count, event.Records.length);

  try {
    const results = await Promise.allSettled(event.Records.map(processRecord));
    const reasons = results.flatMap((result) => (result.status === 'rejected' ? [result.reason] : []));
    const failed = reasons.length;
    const succeeded = results.length - failed;
    logger.info('Processing complete', { succeeded, failed });
    metrics.addMetric('ProcessingSuccess', MetricUnit.Count, succeeded);
    metrics.addMetric('ProcessingFailure', MetricUnit.Count, failed);

    if (failed > 0) {
      throw new AggregateError(reasons, `${failed} records failed processing`);
    }
  } finally {
    metrics.publishStoredMetrics();
  }
};

async function processRecord(record: S3EventRecord): Promise<void> {
  const bucket = record.s3.bucket.name;
  const key = decodeURIComponent(record.s3.object.key.replace(/\+/g, ' '));
  logger.info('Processing object', {
    bucket,
    key,
    size: record.s3.object.size,
    eventType: record.eventName,
    eventTime: record.eventTime,
  });

  const subsegment = tracer.getSegment()?.addNewSubsegment('ProcessS3Object');
  try {
    const object = await s3Client.send(new HeadObjectCommand({ Bucket: bucket, Key: key }));
    logger.info('Object metadata', {
      contentType: object.ContentType,
      contentLength: object.ContentLength,
      lastModified: object.LastModified?.toISOString(),
      metadata: object.Metadata,
    });

    // Your own logic belongs here, for example:
    // - make thumbnails of images
    // - transform the data
    // - hand it on to other services
    // - add it to an index in DynamoDB or OpenSearch
    //
    // This reads a small object as text:
    // const { Body } = await s3Client.send(new GetObjectCommand({ Bucket: bucket, Key: key }));
    // const text = await Body?.transformToString();
  } catch (error) {
    logger.error('Failed to process object', { bucket, key, error });
    subsegment?.addError(error as Error);
    throw error;
  } finally {
    subsegment?.close();
  }
}

// Handles objects that were deleted from the bucket '<bucketName>'.
// Events: ObjectRemoved:Delete, ObjectRemoved:DeleteMarkerCreated
export const handler = async (event: S3Event, context: Context): Promise<void> => {
  logger.addContext(context);
  logger.info('Received S3 ObjectRemoved event', { recordCount: event.Records.length });
  metrics.addMetric('ObjectsDeleted', MetricUnit.Count, event.Records.length);

  try {
    const results = await Promise.allSettled(event.Records.map(processRecord));
    const failed = results.filter((result) => result.status === 'rejected').length;
    const succeeded = results.length - failed;
    logger.info('Processing complete', { succeeded, failed });
    metrics.addMetric('ProcessingSuccess', MetricUnit.Count, succeeded);
    metrics.addMetric('ProcessingFailure', MetricUnit.Count, failed);

    if (failed > 0) {
      throw new Error(`${failed} records failed processing`);
    }
  } finally {
    metrics.publishStoredMetrics();
  }
};

async function processRecord(record: S3EventRecord): Promise<void> {
  const bucket = record.s3.bucket.name;
  const key = decodeURIComponent(record.s3.object.key.replace(/\+/g, ' '));
  logger.info('Object deleted', {
    bucket,
    key,
    eventType: record.eventName,
    eventTime: record.eventTime,
    versionId: record.s3.object.versionId,
  });

  // Your own logic belongs here, for example:
  // - update records in a database
  // - tell somebody
  // - remove what belonged to the object
  // - keep a log for audits
}

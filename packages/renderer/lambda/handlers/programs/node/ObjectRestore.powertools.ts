// Handles objects that are restored from Glacier in the bucket '<bucketName>'.
// Events: ObjectRestore:Post (initiated), ObjectRestore:Completed, ObjectRestore:Delete (restored copy deleted)
export const handler = async (event: S3Event, context: Context): Promise<void> => {
  logger.addContext(context);
  logger.info('Received S3 ObjectRestore event', { recordCount: event.Records.length });
  metrics.addMetric('RestoreEvents', MetricUnit.Count, event.Records.length);

  for (const record of event.Records) {
    const bucket = record.s3.bucket.name;
    const key = decodeURIComponent(record.s3.object.key.replace(/\+/g, ' '));
    const { eventName: eventType, eventTime } = record;
    logger.info('Glacier restore event', { bucket, key, eventType, eventTime });

    if (eventType.includes('Completed')) {
      logger.info('Object restored and available', { bucket, key });
      metrics.addMetric('RestoreCompleted', MetricUnit.Count, 1);
      // Your own logic belongs here. The restored copy is there for a limited time only.
    } else if (eventType.includes('Post')) {
      logger.info('Restore initiated', { bucket, key });
      metrics.addMetric('RestoreInitiated', MetricUnit.Count, 1);
    } else if (eventType.includes('Delete')) {
      logger.info('Restored copy expired', { bucket, key });
      metrics.addMetric('RestoreExpired', MetricUnit.Count, 1);
    }
  }

  metrics.publishStoredMetrics();
};

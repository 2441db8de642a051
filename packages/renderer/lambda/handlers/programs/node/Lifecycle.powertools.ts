// Handles what lifecycle rules do to objects in the bucket '<bucketName>'.
// Events: LifecycleExpiration:Delete, LifecycleExpiration:DeleteMarkerCreated, LifecycleTransition
export const handler = async (event: S3Event, context: Context): Promise<void> => {
  logger.addContext(context);
  logger.info('Received S3 Lifecycle event', { recordCount: event.Records.length });
  metrics.addMetric('LifecycleEvents', MetricUnit.Count, event.Records.length);

  for (const record of event.Records) {
    const bucket = record.s3.bucket.name;
    const key = decodeURIComponent(record.s3.object.key.replace(/\+/g, ' '));
    const { eventName: eventType, eventTime } = record;
    logger.info('Lifecycle event', { bucket, key, eventType, eventTime });

    if (eventType.includes('Transition')) {
      logger.info('Object transitioned to different storage class', { bucket, key });
      metrics.addMetric('StorageTransitions', MetricUnit.Count, 1);
      // Your own logic belongs here, such as telling who keeps track of the object.
    } else if (eventType.includes('Delete') && !eventType.includes('DeleteMarker')) {
      logger.info('Object deleted by lifecycle policy', { bucket, key });
      metrics.addMetric('LifecycleDeletes', MetricUnit.Count, 1);
      // Your own logic belongs here, such as removing what belonged to the object, or a log for audits.
    } else if (eventType.includes('DeleteMarkerCreated')) {
      logger.info('Delete marker created by lifecycle', { bucket, key });
      metrics.addMetric('LifecycleDeleteMarkers', MetricUnit.Count, 1);
    }
  }

  metrics.publishStoredMetrics();
};

// Handles the replication of the bucket '<bucketName>'.
// Events: Replication:OperationFailedReplication, Replication:OperationMissedThreshold,
// Replication:OperationReplicatedAfterThreshold, Replication:OperationNotTracked
export const handler = async (event: S3Event, context: Context): Promise<void> => {
  logger.addContext(context);
  logger.info('Received S3 Replication event', { recordCount: event.Records.length });

  for (const record of event.Records) {
    const bucket = record.s3.bucket.name;
    // S3 sends keys form-encoded, with a plus sign for a space. The pluses are replaced before
    // decoding, so a real plus, which arrives as %2B, survives: "a+b%2Bc" becomes "a b+c".
    const key = decodeURIComponent(record.s3.object.key.replace(/\+/g, ' '));
    const { eventName: eventType, eventTime } = record;
    logger.info('Replication event', { bucket, key, eventType, eventTime });

    // The texts tested here do not overlap among the four events listed above, so each of those
    // reaches one branch. An event name that matches none of them is just logged by the line
    // before.
    if (eventType.includes('Failed')) {
      logger.error('Replication FAILED', { bucket, key });
      metrics.addMetric('ReplicationFailed', MetricUnit.Count, 1);
      // Your own logic belongs here, such as an alert.
    } else if (eventType.includes('MissedThreshold')) {
      logger.warn('Replication missed SLA threshold', { bucket, key });
      metrics.addMetric('ReplicationSLAMissed', MetricUnit.Count, 1);
    } else if (eventType.includes('AfterThreshold')) {
      logger.warn('Replication completed after threshold', { bucket, key });
      metrics.addMetric('ReplicationLate', MetricUnit.Count, 1);
    } else if (eventType.includes('NotTracked')) {
      logger.info('Replication not tracked', { bucket, key });
      metrics.addMetric('ReplicationNotTracked', MetricUnit.Count, 1);
    }
  }

  // Powertools buffers what addMetric counts, so this comes after the loop and writes the counts
  // out together.
  metrics.publishStoredMetrics();
};

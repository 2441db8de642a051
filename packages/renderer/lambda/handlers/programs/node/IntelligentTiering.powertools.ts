// Handles objects that Intelligent-Tiering has archived in the bucket '<bucketName>'.
// Event: IntelligentTiering
export const handler = async (event: S3Event, context: Context): Promise<void> => {
  logger.addContext(context);
  logger.info('Received S3 Intelligent-Tiering event', { recordCount: event.Records.length });
  metrics.addMetric('IntelligentTieringEvents', MetricUnit.Count, event.Records.length);

  for (const record of event.Records) {
    const bucket = record.s3.bucket.name;
    const key = decodeURIComponent(record.s3.object.key.replace(/\+/g, ' '));
    logger.info('Object moved to Archive Access tier', { bucket, key, eventTime: record.eventTime });

    // Your own logic belongs here, for example:
    // - tell users that it takes longer to read the object now
    // - update who keeps track of it
    // - report on costs

    metrics.addMetric('ArchiveAccessTierMoves', MetricUnit.Count, 1);
  }

  metrics.publishStoredMetrics();
};

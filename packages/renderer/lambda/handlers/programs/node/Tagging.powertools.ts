// Handles changed tags of objects in the bucket '<bucketName>'.
// Events: ObjectTagging:Put, ObjectTagging:Delete
export const handler = async (event: S3Event, context: Context): Promise<void> => {
  logger.addContext(context);
  logger.info('Received S3 ObjectTagging event', { recordCount: event.Records.length });
  metrics.addMetric('TaggingEvents', MetricUnit.Count, event.Records.length);

  for (const record of event.Records) {
    const bucket = record.s3.bucket.name;
    const key = decodeURIComponent(record.s3.object.key.replace(/\+/g, ' '));
    const eventType = record.eventName;
    logger.info('Tagging event', { bucket, key, eventType });

    if (eventType.includes('Put')) {
      try {
        const answer = await s3Client.send(new GetObjectTaggingCommand({ Bucket: bucket, Key: key }));
        const tags = answer.TagSet ?? [];
        logger.info('New tags', { bucket, key, tags });
        metrics.addMetric('TagsAdded', MetricUnit.Count, tags.length);
        // Your own logic belongs here, for example:
        // - send objects on their way by their tags
        // - update their metadata in a database
        // - start a workflow for a certain tag
      } catch (error) {
        logger.error('Failed to get object tags', { bucket, key, error });
      }
    } else if (eventType.includes('Delete')) {
      logger.info('Tags deleted', { bucket, key });
      metrics.addMetric('TagsDeleted', MetricUnit.Count, 1);
    }
  }

  metrics.publishStoredMetrics();
};

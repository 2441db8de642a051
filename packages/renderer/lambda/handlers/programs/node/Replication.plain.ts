// Handles the replication of the bucket '<bucketName>'.
export const handler = async (event: S3Event, context: Context): Promise<void> => {
  log('info', 'Received S3 Replication event', { recordCount: event.Records.length });

  for (const record of event.Records) {
    const bucket = record.s3.bucket.name;
    const key = decodeURIComponent(record.s3.object.key.replace(/\+/g, ' '));

    if (record.eventName.includes('Failed')) {
      log('error', 'Replication FAILED', { bucket, key });
      // Your own logic belongs here, such as an alert.
    } else {
      log('info', 'Replication event', { bucket, key, eventType: record.eventName });
    }
  }
};

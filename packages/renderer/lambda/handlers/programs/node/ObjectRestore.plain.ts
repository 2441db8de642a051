// Handles objects that are restored from Glacier in the bucket '<bucketName>'.
export const handler = async (event: S3Event, context: Context): Promise<void> => {
  log('info', 'Received S3 ObjectRestore event', { recordCount: event.Records.length });

  for (const record of event.Records) {
    const bucket = record.s3.bucket.name;
    const key = decodeURIComponent(record.s3.object.key.replace(/\+/g, ' '));
    log('info', 'Glacier restore event', { bucket, key, eventType: record.eventName });

    if (record.eventName.includes('Completed')) {
      log('info', 'Object restored and available', { bucket, key });
      // Your own logic belongs here. The restored copy is there for a limited time only.
    }
  }
};

// Handles what lifecycle rules do to objects in the bucket '<bucketName>'.
export const handler = async (event: S3Event, context: Context): Promise<void> => {
  log('info', 'Received S3 Lifecycle event', { recordCount: event.Records.length });

  for (const record of event.Records) {
    const bucket = record.s3.bucket.name;
    const key = decodeURIComponent(record.s3.object.key.replace(/\+/g, ' '));

    if (record.eventName.includes('Transition')) {
      log('info', 'Object transitioned', { bucket, key });
      // Your own logic belongs here.
    } else if (record.eventName.includes('Delete')) {
      log('info', 'Object deleted by lifecycle', { bucket, key });
      // Your own logic belongs here.
    }
  }
};

// Handles objects that Intelligent-Tiering has archived in the bucket '<bucketName>'.
export const handler = async (event: S3Event, context: Context): Promise<void> => {
  log('info', 'Received S3 Intelligent-Tiering event', { recordCount: event.Records.length });

  for (const record of event.Records) {
    const bucket = record.s3.bucket.name;
    const key = decodeURIComponent(record.s3.object.key.replace(/\+/g, ' '));
    log('info', 'Object moved to Archive Access tier', { bucket, key });

    // Your own logic belongs here.
  }
};

// Handles objects that were deleted from the bucket '<bucketName>'.
export const handler = async (event: S3Event, context: Context): Promise<void> => {
  log('info', 'Received S3 ObjectRemoved event', { recordCount: event.Records.length });

  for (const record of event.Records) {
    const bucket = record.s3.bucket.name;
    const key = decodeURIComponent(record.s3.object.key.replace(/\+/g, ' '));
    log('info', 'Object deleted', { bucket, key, eventType: record.eventName });

    // Your own logic belongs here.
  }

  log('info', 'Processing complete');
};

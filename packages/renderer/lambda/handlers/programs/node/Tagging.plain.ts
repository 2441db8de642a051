// Handles changed tags of objects in the bucket '<bucketName>'.
export const handler = async (event: S3Event, context: Context): Promise<void> => {
  log('info', 'Received S3 ObjectTagging event', { recordCount: event.Records.length });

  for (const record of event.Records) {
    const bucket = record.s3.bucket.name;
    const key = decodeURIComponent(record.s3.object.key.replace(/\+/g, ' '));
    log('info', 'Tagging event', { bucket, key, eventType: record.eventName });

    if (record.eventName.includes('Put')) {
      const { TagSet } = await s3Client.send(new GetObjectTaggingCommand({ Bucket: bucket, Key: key }));
      log('info', 'New tags', { bucket, key, tags: TagSet });
      // Your own logic belongs here.
    }
  }
};

// Handles new objects in the bucket '<bucketName>'.
export const handler = async (event: S3Event, context: Context): Promise<void> => {
  log('info', 'Received S3 ObjectCreated event', { recordCount: event.Records.length });

  let succeeded = 0;
  let failed = 0;
  for (const record of event.Records) {
    try {
      await processRecord(record);
      succeeded += 1;
    } catch (error) {
      failed += 1;
      log('error', 'Failed to process record', { error: error instanceof Error ? error.message : String(error) });
    }
  }

  log('info', 'Processing complete', { succeeded, failed });
  if (failed > 0) {
    throw new Error(`${failed} records failed processing`);
  }
};

async function processRecord(record: S3EventRecord): Promise<void> {
  const bucket = record.s3.bucket.name;
  const key = decodeURIComponent(record.s3.object.key.replace(/\+/g, ' '));
  log('info', 'Processing object', { bucket, key, size: record.s3.object.size });

  const object = await s3Client.send(new HeadObjectCommand({ Bucket: bucket, Key: key }));
  log('info', 'Object metadata', { contentType: object.ContentType, contentLength: object.ContentLength });

  // Your own logic belongs here. This reads a small object as text:
  // const { Body } = await s3Client.send(new GetObjectCommand({ Bucket: bucket, Key: key }));
  // const text = await Body?.transformToString();
}

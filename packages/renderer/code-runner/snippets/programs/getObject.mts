/*
 * Downloads an object to a local file as a stream, so that its size is not limited by memory.
 */
import fs from 'fs';
import type { Readable } from 'stream';
import { pipeline } from 'stream/promises';

const s3Client = new S3Client({ region: '<region>' });

async function getObject(bucketName: string, objectKey: string, downloadPath: string) {
  console.log(`Starting getObject for ${bucketName}/${objectKey} to ${downloadPath}`);
  try {
    const command = new GetObjectCommand({
      Bucket: bucketName,
      Key: objectKey,
    });
    console.log('Sending GetObjectCommand...');
    // Resolves once the response begins. The body is still unread here, and the pipeline below
    // fetches it.
    const response = await s3Client.send(command);
    console.log('Successfully received response stream.');

    // Save to file
    await pipeline(response.Body as Readable, fs.createWriteStream(downloadPath));
    console.log('File downloaded successfully.');
    return true;
  } catch (error) {
    // A broken connection or an unwritable path also ends here, since the pipeline is awaited.
    console.error('Error getting object:', error);
    throw error;
  }
}

// Usage
await getObject('<bucketName>', '<objectKey>', './downloaded-file');

/*
 * Uploads a local file as one object, in a single request, and prints the ETag that S3 gives it.
 */
import fs from 'fs';

const s3Client = new S3Client({ region: '<region>' });

async function putObject(bucketName: string, objectKey: string, filePath: string) {
  console.log(`Starting putObject: Uploading ${filePath} to ${bucketName}/${objectKey}`);
  try {
    console.log('Reading file content...');
    // The whole file is held in memory. If it can't be read, this throws before anything is sent,
    // and the catch below reports it.
    const fileContent = fs.readFileSync(filePath);
    console.log(`Read ${fileContent.length} bytes.`);

    // An object that already has this key is replaced.
    const command = new PutObjectCommand({
      Bucket: bucketName,
      Key: objectKey,
      Body: fileContent,
      ContentType: 'application/octet-stream', // Adjust based on file type
    });
    console.log('Sending PutObjectCommand...');
    const response = await s3Client.send(command);
    console.log('Object uploaded successfully. ETag:', response.ETag);
    return response;
  } catch (error) {
    console.error('Error uploading object:', error);
    throw error;
  }
}

// Usage
await putObject('<bucketName>', '<objectKey>', './file-to-upload');

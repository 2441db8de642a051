/*
 * Runs an SQL query on a CSV object inside S3 and collects the matching rows as JSON text.
 */
import { S3Client, SelectObjectContentCommand } from '@aws-sdk/client-s3';

const s3Client = new S3Client({ region: '<region>' });

async function queryS3(bucketName: string, key: string, expression: string) {
  // USE takes the first line as column names, which then become the names in the JSON.
  const command = new SelectObjectContentCommand({
    Bucket: bucketName,
    Key: key,
    ExpressionType: 'SQL',
    Expression: expression,
    InputSerialization: { CSV: { FileHeaderInfo: 'USE' } },
    OutputSerialization: { JSON: {} },
  });
  const response = await s3Client.send(command);

  // A character can arrive in two pieces, so they are joined before they are read
  const pieces = [];
  // The stream also brings events without records, such as statistics, and those are skipped.
  for await (const event of response.Payload || []) {
    if (event.Records?.Payload) pieces.push(event.Records.Payload);
  }
  const result = Buffer.concat(pieces).toString('utf8');
  console.log(result);
  return result;
}

await queryS3('<bucketName>', '<key>', 'SELECT * FROM s3object s LIMIT 10');

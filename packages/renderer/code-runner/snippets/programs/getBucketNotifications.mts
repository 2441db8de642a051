/*
 * Reads where a bucket sends its events and prints how many configurations each kind of target
 * has.
 */
import { GetBucketNotificationConfigurationCommand, S3Client } from '@aws-sdk/client-s3';

const s3Client = new S3Client({ region: '<region>' });

async function getNotifications(bucketName: string) {
  const command = new GetBucketNotificationConfigurationCommand({ Bucket: bucketName });
  const response = await s3Client.send(command);
  // A list that is absent from the response counts as 0.
  console.log('Lambda:', response.LambdaFunctionConfigurations?.length || 0, 'configs');
  console.log('SQS:', response.QueueConfigurations?.length || 0, 'configs');
  console.log('SNS:', response.TopicConfigurations?.length || 0, 'configs');
  // This configuration has no fields, so its mere presence means that it is enabled.
  console.log('EventBridge:', response.EventBridgeConfiguration ? 'Enabled' : 'Disabled');
  return response;
}

await getNotifications('<bucketName>');

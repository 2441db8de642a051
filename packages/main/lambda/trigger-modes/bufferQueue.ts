import { toBucketArn } from '../../s3/bucketArn.ts';

/** Lets S3 send the events of this bucket to a queue, and nobody else anything. */
export function buildSqsQueuePolicy({
  queueArn,
  bucketName,
  accountId,
  partition = 'aws',
}: {
  queueArn: string;
  bucketName: string;
  accountId: string;
  partition?: string | undefined;
}): string {
  return JSON.stringify({
    Version: '2012-10-17',
    Statement: [
      {
        Sid: 'AllowS3BucketNotifications',
        Effect: 'Allow',
        Principal: { Service: 's3.amazonaws.com' },
        Action: 'sqs:SendMessage',
        Resource: queueArn,
        Condition: {
          ArnLike: { 'aws:SourceArn': toBucketArn(bucketName, partition) },
          StringEquals: { 'aws:SourceAccount': accountId },
        },
      },
    ],
  });
}

/** For how many seconds the queue keeps a message from others, for a function that may run that many. */
export function sqsVisibilityTimeout(functionTimeout: number): number {
  return Math.min(Math.max(6 * functionTimeout, 30), 43_200);
}

/*
 * Checks which requirements follow from which deployment parameters, one table row for each case.
 * A row lays its own parameters over the shared ones and names the requirements that it expects
 * after the one for logs, which comes first in all cases.
 */
import type { DeployParams } from '@corvane/bridge/lambda/deployParams.ts';
import { expect, test } from 'vitest';
import { executionRoleRequirements } from './roleRequirements.ts';

const params: DeployParams = {
  functionName: 'thumbs',
  region: 'eu-west-1',
  runtime: 'nodejs24.x',
  bucketName: 'photos',
  events: ['s3:ObjectCreated:*'],
};
const arnOf = (service: string, name: string) => `arn:aws:${service}:eu-west-1:123456789012:${name}`;
/**
 * Bucket ARNs carry neither Region nor account, so arnOf cannot build this one.
 */
const bucket = 'arn:aws:s3:::photos';
const logs = ['logs', arnOf('logs', 'log-group:/aws/lambda/thumbs:*'), 'logs:CreateLogGroup'];

// The queue row also sets a failure destination but expects no requirement for it, since the queue
// takes precedence.
test.each<[string, Partial<DeployParams>, string[][]]>([
  [
    'reads a folder',
    { prefix: 'uploads/', code: 'new GetObjectCommand()' },
    [['s3-read', `${bucket}/uploads/*`, 's3:GetObject']],
  ],
  [
    'writes',
    { code: 'new PutObjectCommand()' },
    [
      ['s3-read', `${bucket}/*`, 's3:GetObject'],
      ['s3-write', `${bucket}/*`, 's3:AbortMultipartUpload'],
    ],
  ],
  [
    'only changes who may read, lists versions, and sends messages',
    { accessLevel: 'read', extraActions: ['s3:PutObjectAcl', 's3:ListBucketVersions', 'sqs:SendMessage'] },
    [
      ['s3-read', `${bucket}/*`, 's3:GetObject'],
      ['s3-write', `${bucket}/*`, 's3:PutObjectAcl'],
      ['extra', bucket, 's3:ListBucketVersions'],
      ['extra', '*', 'sqs:SendMessage'],
    ],
  ],
  [
    'reads a queue, in a VPC',
    {
      triggerMode: 'sqs',
      failureDestinationArn: arnOf('sns', 'failed'),
      vpc: { subnetIds: ['subnet-1'], securityGroupIds: ['sg-1'] },
    },
    [
      ['s3-read', `${bucket}/*`, 's3:GetObject'],
      ['sqs', arnOf('sqs', 'corvane-thumbs-s3-events'), 'sqs:ReceiveMessage'],
      ['vpc', '*', 'ec2:CreateNetworkInterface'],
    ],
  ],
  [
    'tells others of its failures',
    { failureDestinationArn: arnOf('sns', 'failed') },
    [
      ['s3-read', `${bucket}/*`, 's3:GetObject'],
      ['destination', arnOf('sns', 'failed'), 'sns:Publish'],
    ],
  ],
])('says what the role of a function needs that %s', (_, more, needed) => {
  const found = executionRoleRequirements({ ...params, ...more }, '123456789012');
  // The order of the requirements counts. Of the actions only the first is compared, which for
  // s3-write is the first by alphabet: s3:AbortMultipartUpload.
  expect(found.map(({ id, resource, actions }) => [id, resource, actions[0]])).toEqual([logs, ...needed]);
});

/*
 * Sends real S3 commands through a client whose request handler answers by itself, so nothing goes
 * over the network. The listener and the handler write to one list, which shows their order.
 */
import { Readable } from 'node:stream';
import {
  DeleteObjectsCommand,
  GetObjectCommand,
  PutObjectCommand,
  PutObjectTaggingCommand,
  S3Client,
} from '@aws-sdk/client-s3';
import { HttpResponse } from '@smithy/core/protocols';
import { expect, test } from 'vitest';
import { tellChanges } from './tellChanges.ts';

test('tells of what changes the objects of a bucket before and after it, also when that fails', async () => {
  const told: string[] = [];
  let statusCode = 200;
  // With more than one attempt, the 500 could be retried and add another `sent`.
  const client = new S3Client({
    region: 'us-east-1',
    credentials: { accessKeyId: 'a', secretAccessKey: 'b' },
    maxAttempts: 1,
    requestHandler: {
      async handle() {
        told.push('sent');
        return { response: new HttpResponse({ statusCode, headers: {}, body: Readable.from([]) }) };
      },
    },
  });
  tellChanges(client, (bucketName) => told.push(bucketName));
  const address = { Bucket: 'films', Key: 'a' };
  await client.send(new PutObjectCommand({ ...address, Body: 'text' }));
  await client.send(new GetObjectCommand(address));
  await client.send(new PutObjectTaggingCommand({ ...address, Tagging: { TagSet: [] } }));
  // The handler reads this at each request, so only the deletion fails.
  statusCode = 500;
  const deletion = new DeleteObjectsCommand({ Bucket: 'films', Delete: { Objects: [{ Key: 'a' }] } });
  await client.send(deletion).catch(() => {});
  // The upload and the failed deletion each give `films`, `sent`, `films`; reading and tagging
  // give one `sent` each.
  expect(told).toEqual(['films', 'sent', 'films', 'sent', 'sent', 'films', 'sent', 'films']);
});

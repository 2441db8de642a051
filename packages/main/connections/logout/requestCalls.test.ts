import { once } from 'node:events';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { AbortMultipartUploadCommand, HeadObjectCommand, S3Client } from '@aws-sdk/client-s3';
import { expect, it, onTestFinished } from 'vitest';
import { answerWhileGoing, endWithRequest, uninterrupted } from './requestCalls.ts';

/** A server that answers all requests with this status, and a client whose calls end with their request. */
async function connect(status: number, onRequest = () => {}) {
  const server = createServer((_, response) => {
    onRequest();
    response.writeHead(status).end();
  }).listen(0, '127.0.0.1');
  await once(server, 'listening');
  const client = endWithRequest(
    new S3Client({
      region: 'us-east-1',
      endpoint: `http://127.0.0.1:${(server.address() as AddressInfo).port}`,
      forcePathStyle: true,
      credentials: { accessKeyId: 'key', secretAccessKey: 'secret' },
    }),
  );
  onTestFinished(() => {
    client.destroy();
    server.close();
  });
  const address = { Bucket: 'photos', Key: 'film' };
  return {
    look: () => client.send(new HeadObjectCommand(address)),
    abort: () => client.send(new AbortMultipartUploadCommand({ ...address, UploadId: '1' })),
  };
}

const refuse = () => {
  throw new Error('Too late');
};

it('refuses the calls of a request that is to end, but for what must be brought to its end', async () => {
  const { look, abort } = await connect(200);
  await answerWhileGoing(refuse, async () => {
    await expect(look()).rejects.toThrow('Too late');
    await uninterrupted(look);
    await abort();
  });
  await look();
});

it('sends no call again once its request is to end', async () => {
  let sent = 0;
  const { look } = await connect(503, () => sent++);
  const checkGoing = () => (sent ? refuse() : undefined);
  await expect(answerWhileGoing(checkGoing, look)).rejects.toThrow('Too late');
  expect(sent).toBe(1);
});

import { subscribe, unsubscribe } from 'node:diagnostics_channel';
import type { Socket } from 'node:net';
import { ListMetricsCommand } from '@aws-sdk/client-cloudwatch';
import {
  CreateBucketCommand,
  GetObjectCommand,
  HeadBucketCommand,
  ListObjectsV2Command,
  PutObjectCommand,
  type S3Client,
} from '@aws-sdk/client-s3';
import { afterAll, afterEach, beforeAll, describe, expect, test, vi } from 'vitest';
import { type LocalAws, startLocalAws } from '../../../../test/aws/index.ts';
import { S3ClientManager } from './s3ClientManager.ts';

const body = Buffer.alloc(3_000_000, 'corvane');

/** A bucket that every Region sends to another one. */
const restless = {
  match: { bucket: 'restless' },
  reply: ({ region }: { region: string | undefined }) =>
    new Response(null, {
      status: 301,
      headers: { 'x-amz-bucket-region': region === 'eu-west-1' ? 'eu-west-2' : 'eu-west-1' },
    }),
};

const expired = {
  accessKeyId: 'ASIAEXPIRED',
  secretAccessKey: 'secret of yesterday',
  sessionToken: 'token of yesterday',
  expiration: new Date(0),
};
const ada = { accessKeyId: 'AKIAADA', secretAccessKey: 'secret of Ada' };
let aws: LocalAws;
let pushed: unknown[] = [];

beforeAll(async () => {
  aws = await startLocalAws({ accessKeys: [ada, expired], answers: [restless] });
  for (const [name, value] of Object.entries(aws.env)) vi.stubEnv(name, value);
  const client = aws.client();
  const region = { LocationConstraint: 'eu-west-1' } as const;
  await client.send(new CreateBucketCommand({ Bucket: 'home' }));
  await client.send(new CreateBucketCommand({ Bucket: 'far', CreateBucketConfiguration: region }));
  await client.send(new PutObjectCommand({ Bucket: 'home', Key: 'film', Body: body }));
});

afterEach(() => {
  aws.reset();
  pushed = [];
});

afterAll(async () => {
  vi.unstubAllEnvs();
  await aws.stop();
});

function newManager(): S3ClientManager {
  return new S3ClientManager({
    network: { awsClientNetworkConfig: () => ({}), setActiveNetworkProfile() {} },
    cli: { createCliCredentialProvider: () => async () => ada },
    getMainWindow: () => ({ page: { send: (...event) => pushed.push(event) } }),
  });
}

function signedIn({ region = 'us-east-1', keys = aws.credentials } = {}): S3ClientManager {
  const manager = newManager();
  manager.setCredentials({ ...keys, region }, 'accessKey', 'work');
  manager.setCurrentRegion(region);
  return manager;
}

const list = (Bucket: string) => (client: S3Client) => client.send(new ListObjectsV2Command({ Bucket }));

describe('a bucket in another Region', () => {
  test.each([
    ['HeadBucket', (client: S3Client) => client.send(new HeadBucketCommand({ Bucket: 'far' }))],
    ['ListObjectsV2', list('far')],
  ])('is followed with %s, and the session with the window stays there', async (operation, request) => {
    const manager = signedIn();
    await manager.executeWithRegionFix(request);
    await manager.executeWithRegionFix(request);
    const regions = aws.requests(operation).map(({ region }) => region);
    expect(regions).toEqual(['us-east-1', 'eu-west-1', 'eu-west-1']);
    expect(pushed).toEqual([['regionUpdated', 'eu-west-1']]);
    expect(manager.getCurrentRegion()).toBe('eu-west-1');
  });

  test('is followed by all requests that were under way at the same time', async () => {
    const manager = signedIn();
    aws.fault('ListObjectsV2', { after: 1, times: 1, delay: 300 });
    await Promise.all([1, 2].map(() => manager.executeWithRegionFix(list('far'))));
    expect(manager.getCurrentRegion()).toBe('eu-west-1');
  });

  test('is followed once only', async () => {
    const manager = signedIn();
    await expect(manager.executeWithRegionFix(list('restless'))).rejects.toMatchObject({
      $metadata: { httpStatusCode: 301 },
    });
    expect(aws.requests({ bucket: 'restless' }).map(({ region }) => region)).toEqual([
      'us-east-1',
      'eu-west-1',
    ]);
  });

  test('is not followed with the keys of somebody who has signed in meanwhile', async () => {
    const manager = signedIn();
    const request = manager.executeWithRegionFix(async (client) => {
      manager.setCredentials({ ...ada, region: 'us-west-2' }, 'accessKey', 'work');
      manager.setCurrentRegion('us-west-2');
      return await list('far')(client);
    });
    await expect(request).rejects.toThrow('must be addressed using the specified endpoint');
    expect(aws.requests({ accessKeyId: ada.accessKeyId })).toEqual([]);
    expect(manager.getCurrentRegion()).toBe('us-west-2');
    expect(pushed).toEqual([]);
  });

  test('is left alone at an S3-compatible endpoint', async () => {
    const manager = signedIn();
    manager.setEndpointConfig(aws.endpoint);
    await expect(manager.executeWithRegionFix(list('far'))).rejects.toThrow('specified endpoint');
    expect(manager.getCurrentRegion()).toBe('us-east-1');
    expect(pushed).toEqual([]);
  });
});

test('signs for the Region of the sign-in', async () => {
  await signedIn({ region: 'us-gov-west-1' })
    .executeWithRegionFix(list('home'))
    .catch(() => {});
  expect(aws.requests()[0]).toMatchObject({ region: 'us-gov-west-1' });
});

test.each([
  ['an unknown key', { ...ada, accessKeyId: 'AKIANOBODY' }, 'InvalidAccessKeyId'],
  ['a wrong secret', { ...ada, secretAccessKey: 'guessed' }, 'SignatureDoesNotMatch'],
  ['an expired session', expired, 'ExpiredToken'],
])("passes on S3's own error for %s", async (_, keys, name) => {
  await expect(signedIn({ keys }).executeWithRegionFix(list('home'))).rejects.toMatchObject({ name });
  expect(aws.requests()).toHaveLength(1);
  expect(pushed).toEqual([]);
});

test('speaks to S3 and CloudWatch with the keys of an AWS CLI login', async () => {
  const manager = newManager();
  manager.setCredentials(null, 'cli', 'CLI Login');
  await manager.getClient('us-east-1').send(new ListObjectsV2Command({ Bucket: 'home' }));
  await manager.getCloudWatchClient('eu-west-1').send(new ListMetricsCommand());
  expect(aws.requests()).toMatchObject([
    { service: 's3', region: 'us-east-1', accessKeyId: ada.accessKeyId },
    { service: 'monitoring', region: 'eu-west-1', accessKeyId: ada.accessKeyId },
  ]);
});

test('pays for requests to the buckets that the user has accepted, until the sign-out', async () => {
  const manager = signedIn();
  const payers = async () => {
    aws.reset();
    const client = manager.getClient('us-east-1');
    await client.send(new GetObjectCommand({ Bucket: 'home', Key: 'film', Range: 'bytes=0-1' }));
    await client.send(new ListObjectsV2Command({ Bucket: 'home', RequestPayer: 'requester' }));
    return aws.requests().map(({ headers }) => headers['x-amz-request-payer']);
  };
  expect(await payers()).toEqual([undefined, 'requester']);
  manager.setRequesterPaysAccepted('home', true);
  expect(await payers()).toEqual(['requester', 'requester']);
  manager.reset();
  manager.setCredentials({ ...ada, region: 'us-east-1' }, 'accessKey', 'work');
  expect(await payers()).toEqual([undefined, 'requester']);
});

describe('clients that are cleared', () => {
  const sockets = new Set<Socket>();
  const note = (message: unknown) => sockets.add((message as { socket: Socket }).socket);
  /** Connections to the local AWS that are still open, the test's own ones. */
  const open = () =>
    [...sockets].filter(
      ({ remotePort, destroyed }) => remotePort === Number(new URL(aws.endpoint).port) && !destroyed,
    );

  beforeAll(() => subscribe('net.client.socket', note));
  afterAll(() => unsubscribe('net.client.socket', note));

  test('close their connections', async () => {
    const manager = signedIn();
    await manager.executeWithRegionFix(list('home'));
    await manager.executeWithRegionFix((client) => client.send(new HeadBucketCommand({ Bucket: 'home' })));
    expect(open()).toHaveLength(1);
    manager.clearClients();
    await vi.waitFor(() => expect(open()).toEqual([]));
  });

  test('first end what runs on them', async () => {
    const manager = signedIn();
    const client = manager.getClient();
    const download = await client.send(new GetObjectCommand({ Bucket: 'home', Key: 'film' }));
    const cleared = Promise.withResolvers<void>();
    aws.fault('ListObjectsV2', { delay: cleared.promise });
    const listing = list('home')(client);
    await expect.poll(() => aws.requests('ListObjectsV2')).toHaveLength(1);
    manager.setCredentials({ ...ada, region: 'us-east-1' }, 'accessKey', 'work');
    expect(manager.getClient()).not.toBe(client);
    cleared.resolve();
    await listing;
    expect(body.equals(await download.Body!.transformToByteArray())).toBe(true);
    expect(aws.requests('ListObjectsV2')).toHaveLength(1);
    await vi.waitFor(() => expect(open()).toEqual([]));
  });
});

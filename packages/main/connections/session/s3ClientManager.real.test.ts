/*
 * Drives a whole S3ClientManager against a local AWS and judges it by the requests that arrive
 * there, the events pushed to the window and the sockets left open. Tests sign in on a manager of
 * their own, so what one has learned about buckets is not known to the next. The buckets `home` in
 * us-east-1 and `far` in eu-west-1 are shared and made once. Most sessions start in us-east-1, so
 * the first request for `far` is refused there and shows up as an additional entry in the recorded
 * Regions.
 */
import { subscribe, unsubscribe } from 'node:diagnostics_channel';
import type { Socket } from 'node:net';
import { Readable } from 'node:stream';
import { ListMetricsCommand } from '@aws-sdk/client-cloudwatch';
import {
  CreateBucketCommand,
  DeleteBucketCommand,
  GetObjectCommand,
  HeadBucketCommand,
  ListObjectsV2Command,
  PutObjectCommand,
  type S3Client,
} from '@aws-sdk/client-s3';
import { afterAll, afterEach, beforeAll, describe, expect, test } from 'vitest';
import { startAwsForTests } from '../../../../test/support/awsForTests.ts';
import { listBucketNames } from '../key-sign-in/listBuckets.ts';
import { S3ClientManager } from './s3ClientManager.ts';

/**
 * Three million bytes, so that a download is still under way when its client is cleared. The text
 * has seven letters, so a piece lost in the middle would shift what follows or change the length.
 */
const body = Buffer.alloc(3_000_000, 'corvane');

/** A bucket that every Region sends to another one. */
const restless = {
  match: { bucket: 'restless' },
  // Asked in us-east-1 it names eu-west-1, and asked there it names eu-west-2, so following it to
  // the end would not stop.
  reply: ({ region }: { region: string | undefined }) =>
    new Response(null, {
      status: 301,
      headers: { 'x-amz-bucket-region': region === 'eu-west-1' ? 'eu-west-2' : 'eu-west-1' },
    }),
};

/**
 * Its expiry lies in 1970, but `signIn` does not hand that over as the separate fourth argument of
 * `setCredentials`. The test below expects the refusal to come from S3.
 */
const expired = {
  accessKeyId: 'ASIAEXPIRED',
  secretAccessKey: 'secret of yesterday',
  sessionToken: 'token of yesterday',
  expiration: new Date(0),
};
const ada = { accessKeyId: 'AKIAADA', secretAccessKey: 'secret of Ada' };
let pushed: unknown[] = [];

const aws = await startAwsForTests({ accessKeys: [ada, expired], answers: [restless] });
beforeAll(async () => {
  const client = aws.client();
  const region = { LocationConstraint: 'eu-west-1' } as const;
  await client.send(new CreateBucketCommand({ Bucket: 'home' }));
  await client.send(new CreateBucketCommand({ Bucket: 'far', CreateBucketConfiguration: region }));
  await client.send(new PutObjectCommand({ Bucket: 'home', Key: 'film', Body: body }));
});

afterEach(() => {
  pushed = [];
});

/**
 * The network part adds no settings, and the CLI part answers Ada's keys, which differ from the
 * default ones of `signIn`, so a request shows which were used.
 */
function newManager(): S3ClientManager {
  return new S3ClientManager({
    network: { awsClientNetworkConfig: () => ({}), setActiveNetworkProfile() {} },
    cli: { createCliCredentialProvider: () => async () => ada },
    getMainWindow: () => ({ page: { send: (...event) => pushed.push(event) } }),
  });
}

function signIn(manager: S3ClientManager, { region = 'us-east-1', keys = aws.credentials } = {}) {
  manager.setCredentials({ ...keys, region }, 'accessKey', 'work');
  manager.setCurrentRegion(region);
  return manager;
}
const signedIn = (options?: Parameters<typeof signIn>[1]) => signIn(newManager(), options);

const list = (client: S3Client, Bucket: string) => client.send(new ListObjectsV2Command({ Bucket }));
/** Where the requests for a bucket went. */
const regionsOf = (bucket: string) => aws.requests({ bucket }).map(({ region }) => region);

describe('a bucket in another Region', () => {
  test('is asked there from the second request on, whichever buckets are asked in between', async () => {
    const manager = signedIn();
    // Ten turns make eleven requests for `far`: one refused in us-east-1, its repetition and nine
    // direct ones in eu-west-1. Asking `home` in between shows that the Region is kept for each
    // bucket and not for the client.
    for (let turn = 0; turn < 10; turn++) {
      await list(manager.getClient(), 'far');
      await list(manager.getClient(), 'home');
    }
    expect(regionsOf('far')).toEqual(['us-east-1', ...Array(10).fill('eu-west-1')]);
    expect(regionsOf('home')).toEqual(Array(10).fill('us-east-1'));
  });

  test('is known from the list of all buckets, and from a refused look at it', async () => {
    const manager = signedIn();
    await listBucketNames(manager.getClient());
    await list(manager.getClient(), 'far');
    expect(regionsOf('far')).toEqual(['eu-west-1']);

    const other = signedIn();
    // The redirect from us-east-1 is noted before the request is repeated, so the 403 in eu-west-1
    // does not lose the Region. These are the two requests counted below; the second question
    // needs none.
    aws.fault({ operation: 'HeadBucket', region: 'eu-west-1' }, { status: 403 });
    expect(await other.findRegionOf('far')).toBe('eu-west-1');
    expect(await other.findRegionOf('far')).toBe('eu-west-1');
    expect(aws.requests('HeadBucket')).toHaveLength(2);
  });

  test('is found by all requests that are under way at the same time', async () => {
    const client = signedIn().getClient();
    // Holds back one of the two replies until the other request has already noted eu-west-1. The
    // late one must still be repeated, which works because the named Region is compared with the
    // one it was signed for, not with what is remembered by then.
    aws.fault('ListObjectsV2', { after: 1, times: 1, delay: 300 });
    await Promise.all([1, 2].map(() => list(client, 'far')));
  });

  test('is found anew when it was deleted and made again elsewhere', async () => {
    const manager = signedIn();
    const prepare = aws.client();
    const Bucket = 'moving';
    const move = async (LocationConstraint: 'eu-west-1' | 'eu-west-2') => {
      const CreateBucketConfiguration = { LocationConstraint };
      await prepare.send(new CreateBucketCommand({ Bucket, CreateBucketConfiguration }));
      await list(manager.getClient(), Bucket);
      await prepare.send(new DeleteBucketCommand({ Bucket }));
    };
    await move('eu-west-1');
    await move('eu-west-2');
    // The first move is refused in us-east-1 and lands in eu-west-1. The second starts at the
    // remembered eu-west-1, is refused and lands in eu-west-2. Then eu-west-2 is remembered, and
    // the creation below would be sent there if creating did not forget the bucket first.
    expect(regionsOf(Bucket)).toEqual(['us-east-1', 'eu-west-1', 'eu-west-1', 'eu-west-2']);

    // The user's own new one is where it was asked for.
    await manager.getClient('us-east-1').send(new CreateBucketCommand({ Bucket }));
    expect(regionsOf(Bucket).at(-1)).toBe('us-east-1');
    await prepare.send(new DeleteBucketCommand({ Bucket }));
  });

  test('is followed once only', async () => {
    await expect(list(signedIn().getClient(), 'restless')).rejects.toMatchObject({
      $metadata: { httpStatusCode: 301 },
    });
    // The repetition runs outside the `try` of the middleware, so its own redirect to eu-west-2
    // goes to the caller.
    expect(regionsOf('restless')).toEqual(['us-east-1', 'eu-west-1']);
  });

  test('gets no stream of which a part may be gone', async () => {
    const put = (client: S3Client) => {
      // Each call makes a new stream. Its length has to be told, as it cannot be read off a
      // stream.
      const [Body, ContentLength] = [Readable.from([Buffer.from('text')]), 4];
      return client.send(new PutObjectCommand({ Bucket: 'far', Key: 'stream', Body, ContentLength }));
    };
    const client = signedIn().getClient();
    await expect(put(client)).rejects.toMatchObject({ name: 'PermanentRedirect' });
    // The refused first attempt was not repeated but did note the Region, so this one goes to
    // eu-west-1 directly.
    await put(client);
    expect(regionsOf('far')).toEqual(['us-east-1', 'eu-west-1']);
  });

  test('is unknown to the next sign-in, but not to renewed keys', async () => {
    const manager = signedIn();
    await list(manager.getClient(), 'far');
    // Other keys under the same mode and profile name count as renewed ones: one direct request
    // follows. After `reset` the same bucket costs two again, which makes five in all.
    manager.setCredentials({ ...ada, region: 'us-east-1' }, 'accessKey', 'work');
    await list(manager.getClient(), 'far');
    manager.reset();
    signIn(manager);
    await list(manager.getClient(), 'far');
    expect(regionsOf('far')).toEqual(['us-east-1', 'eu-west-1', 'eu-west-1', 'us-east-1', 'eu-west-1']);
  });

  test('is left alone at an S3-compatible endpoint', async () => {
    const manager = signedIn();
    manager.setEndpointConfig(aws.endpoint);
    await expect(list(manager.getClient(), 'far')).rejects.toThrow('specified endpoint');
    // Answers the session's Region without asking: the only request recorded for `far` is the
    // refused list.
    expect(await manager.findRegionOf('far')).toBe('us-east-1');
    expect(regionsOf('far')).toEqual(['us-east-1']);
  });
});

test('the session moves to the bucket that the user looks at, and tells the window where that is', async () => {
  const manager = signedIn();
  // Sends the request to eu-west-1 but leaves the session where it is. Only `followBucket` moves
  // it, and the repeated call and the unknown bucket push no further event.
  await list(manager.getClient(), 'far');
  expect([manager.getCurrentRegion(), pushed]).toEqual(['us-east-1', []]);
  manager.followBucket('far');
  manager.followBucket('far');
  manager.followBucket('nobody has asked of it');
  expect([manager.getCurrentRegion(), pushed]).toEqual(['eu-west-1', [['regionUpdated', 'eu-west-1']]]);
});

test('signs for the Region of the sign-in', async () => {
  // Whether the request succeeds does not matter here, only the Region it was signed for.
  await list(signedIn({ region: 'us-gov-west-1' }).getClient(), 'home').catch(() => {});
  expect(aws.requests()[0]).toMatchObject({ region: 'us-gov-west-1' });
});

test.each([
  ['an unknown key', { ...ada, accessKeyId: 'AKIANOBODY' }, 'InvalidAccessKeyId'],
  ['a wrong secret', { ...ada, secretAccessKey: 'guessed' }, 'SignatureDoesNotMatch'],
  ['an expired session', expired, 'ExpiredToken'],
])("passes on S3's own error for %s", async (_, keys, name) => {
  await expect(list(signedIn({ keys }).getClient(), 'home')).rejects.toMatchObject({ name });
  // One request means that wrong keys are not tried again, neither in another Region nor in the
  // same one.
  expect(aws.requests()).toHaveLength(1);
  expect(pushed).toEqual([]);
});

test('speaks to S3 and CloudWatch with the keys of an AWS CLI login', async () => {
  const manager = newManager();
  manager.setCredentials(null, 'cli', 'CLI Login');
  await manager.getClient('us-east-1').send(new ListObjectsV2Command({ Bucket: 'home' }));
  const cloudWatch = await manager.getCloudWatchClient('eu-west-1');
  await cloudWatch.send(new ListMetricsCommand());
  expect(aws.requests()).toMatchObject([
    { service: 's3', region: 'us-east-1', accessKeyId: ada.accessKeyId },
    { service: 'monitoring', region: 'eu-west-1', accessKeyId: ada.accessKeyId },
  ]);
});

test('pays for requests to the buckets that the user has accepted, until the sign-out', async () => {
  const manager = signedIn();
  const payers = async () => {
    // Drops earlier requests, so that each call answers for its own two: one that leaves the payer
    // open and one that names it itself.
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
  // Node announces the client sockets of the whole process on this channel, hence the filter by
  // port in `open`.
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
    await list(manager.getClient(), 'home');
    await manager.getClient().send(new HeadBucketCommand({ Bucket: 'home' }));
    // Two requests over one connection: the manager hands out the same client, which keeps its
    // connection open between them.
    expect(open()).toHaveLength(1);
    manager.clearClients();
    await expect.poll(open).toEqual([]);
  });

  test('first end what runs on them', async () => {
    const manager = signedIn();
    const client = manager.getClient();
    const download = await client.send(new GetObjectCommand({ Bucket: 'home', Key: 'film' }));
    const cleared = Promise.withResolvers<void>();
    aws.fault('ListObjectsV2', { delay: cleared.promise });
    const listing = list(client, 'home');
    // The list must have reached the server before the keys change, or it would not be running
    // when its client is cleared. Its reply waits for `cleared`.
    await expect.poll(() => aws.requests('ListObjectsV2')).toHaveLength(1);
    manager.setCredentials({ ...ada, region: 'us-east-1' }, 'accessKey', 'work');
    expect(manager.getClient()).not.toBe(client);
    cleared.resolve();
    await listing;
    // The download is read only now, after its client was cleared. Had the connection been cut,
    // bytes would be missing, and the single list request below shows that nothing was sent again
    // to make up for it.
    expect(body.equals(await download.Body!.transformToByteArray())).toBe(true);
    expect(aws.requests('ListObjectsV2')).toHaveLength(1);
    await expect.poll(open).toEqual([]);
  });
});

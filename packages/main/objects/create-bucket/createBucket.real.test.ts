/*
 * Calls createBucket of a session's API against the server that startAwsForTests starts, then
 * compares the reply and what the server holds, which a separate client reads. With aws.fault a
 * test bends single operations, and decide plays the user at the question about public websites,
 * so things can happen between two steps. The variables session, questions and decide are shared
 * and set anew before each test, so a test has to replace decide before it calls create. Names
 * such as “letters” and “shop” return in several tests, which needs a server that starts without
 * them each time.
 */
import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import {
  CreateBucketCommand,
  GetBucketEncryptionCommand,
  GetBucketLocationCommand,
  GetBucketPolicyCommand,
  GetBucketVersioningCommand,
  GetBucketWebsiteCommand,
  GetObjectCommand,
  GetObjectLockConfigurationCommand,
  GetPublicAccessBlockCommand,
  HeadBucketCommand,
  PutObjectCommand,
} from '@aws-sdk/client-s3';
import type { BucketStage, NewBucketOptions } from '@corvane/bridge/objects/createBucket.ts';
import { afterEach, beforeEach, describe, expect, test } from 'vitest';
import { startAwsForTests } from '../../../../test/support/awsForTests.ts';
import { resourcesFolder } from '../../resourcesFolder.ts';
import { TestBuckets } from '../testBuckets.ts';

const website: NewBucketOptions = { staticWebsiteHosting: { enabled: true, errorDocument: 'error.html' } };

/** Reads that find something else than was written, each in a bucket of its name. */
const notTakenOver: [string, NewBucketOptions, BucketStage['name'], error: string, found: string][] = [
  [
    'GetBucketVersioning',
    { versioningEnabled: true },
    'versioning',
    'Versioning verification did not return Enabled.',
    '<VersioningConfiguration><Status>Suspended</Status></VersioningConfiguration>',
  ],
  [
    'GetBucketEncryption',
    { defaultEncryption: { type: 'SSE-S3' } },
    'encryption',
    'Encryption verification did not return AES256.',
    '<ServerSideEncryptionConfiguration/>',
  ],
  [
    'GetPublicAccessBlock',
    {},
    'publicAccessBlock',
    'Public access block verification did not return IgnorePublicAcls=true.',
    '<PublicAccessBlockConfiguration><BlockPublicAcls>true</BlockPublicAcls></PublicAccessBlockConfiguration>',
  ],
  [
    'GetBucketWebsite',
    website,
    'websiteConfiguration',
    'Static website verification returned a different error document.',
    '<WebsiteConfiguration><IndexDocument><Suffix>index.html</Suffix></IndexDocument></WebsiteConfiguration>',
  ],
  [
    'GetBucketPolicy',
    website,
    'publicReadPolicy',
    'Public website policy verification did not find the expected read-only statement.',
    '{"Statement":{"Effect":"Allow","Principal":"*","Action":"s3:GetObject","Resource":"arn:aws:s3:::other/*"}}',
  ],
  [
    'HeadObject',
    website,
    'sampleWebsite',
    'Sample website index verification returned a different content length.',
    '',
  ],
];

/**
 * Each prepared answer applies only in the bucket named after its operation in lower case: reads
 * of versioning in “getbucketversioning” say Suspended whatever was put there, while other buckets
 * get real answers.
 */
const aws = await startAwsForTests({
  bucket: { Bucket: 'photos' },
  answers: notTakenOver.map(([operation, , , , found]) => ({
    match: { operation, bucket: operation.toLowerCase() },
    // The body of a Response can be read only once, so every request gets a new one. The length in
    // characters is also that in bytes, as these texts are ASCII.
    reply: () => new Response(found, { headers: { 'content-length': String(found.length) } }),
  })),
});
/**
 * Looks at the server past the session, so it can still read after the session has signed out or
 * changed its user.
 */
const s3 = aws.client();
const bob = { accessKeyId: 'AKIASOMEBODYELSE', secretAccessKey: 'secret' };

type Question = Parameters<TestBuckets['dialogs']['showMessageBox']>[0];
let session: TestBuckets;
let questions: Question[];
/** What happens while the user looks at a question, and which button they press. */
let decide: (question: Question) => number | Promise<number>;

beforeEach(() => {
  session = new TestBuckets(aws.credentials);
  questions = [];
  // The number is an index into the buttons of the question: 1 is “Create public website”, 0 is
  // “Cancel”. Tests agree unless they set something else.
  decide = () => 1;
  session.dialogs = {
    // The question is recorded before decide runs, and decide is looked up at each call, so a
    // function that a test has put there later is the one that answers.
    async showMessageBox(question) {
      questions.push(question);
      return { response: await decide(question) };
    },
  };
});
afterEach(() => session[Symbol.dispose]());

const create = (bucketName: string, s3Options?: NewBucketOptions, region = 'us-east-1') =>
  session.api.createBucket({ bucketName, region, ...(s3Options && { s3Options }) });
/**
 * Any failure of the request counts as no bucket, not just a 404.
 */
const exists = (Bucket: string) =>
  s3.send(new HeadBucketCommand({ Bucket })).then(
    () => true,
    () => false,
  );
const publicAccess = async (Bucket: string) =>
  (await s3.send(new GetPublicAccessBlockCommand({ Bucket }))).PublicAccessBlockConfiguration;
const blocking = (is: boolean) => ({
  BlockPublicAcls: is,
  IgnorePublicAcls: is,
  BlockPublicPolicy: is,
  RestrictPublicBuckets: is,
});
/** The stages of a bucket: those named were done, the others skipped. */
const stages = (...done: BucketStage['name'][]) =>
  (
    [
      'createBucket',
      'versioning',
      'encryption',
      'publicAccessBlock',
      'websiteConfiguration',
      'publicReadPolicy',
      'sampleWebsite',
    ] as const
  ).map((name) => ({ name, status: done.includes(name) ? 'success' : 'skipped' }));

test('a bucket needs only a name and a Region, and blocks public access', async () => {
  // The spaces around the name and the Region have to be gone before the first request: the reads
  // below look for “letters” and “eu-west-1” without them.
  expect(await create('  letters ', undefined, ' eu-west-1 ')).toEqual({
    success: true,
    bucketCreated: true,
    partial: false,
    stages: stages('createBucket', 'publicAccessBlock'),
  });
  expect(await publicAccess('letters')).toEqual(blocking(true));
  const { LocationConstraint } = await s3.send(new GetBucketLocationCommand({ Bucket: 'letters' }));
  expect(LocationConstraint).toBe('eu-west-1');
  // All requests went to the bucket's Region at once.
  expect(new Set(aws.requests({ bucket: 'letters' }).map(({ region }) => region))).toEqual(
    new Set(['eu-west-1']),
  );
  // Only a public website needs the user's consent, so a plain bucket is made without a question.
  expect(questions).toEqual([]);
});

test('a bucket is protected as it was asked for', async () => {
  const Bucket = 'letters';
  const kmsKeyArn = 'arn:aws:kms:us-east-1:111122223333:key/1234abcd-12ab-34cd-56ef-1234567890ab';
  // Versioning is not asked for here, yet its stage has to be done, because S3 keeps object locks
  // only in versioned buckets. Of the public access settings only one is given, and the other
  // three must stay on.
  const options: NewBucketOptions = {
    objectLockEnabled: true,
    defaultEncryption: { type: 'SSE-KMS', kmsKeyArn },
    publicAccessBlock: { BlockPublicAcls: false },
  };
  expect(await create(Bucket, options)).toMatchObject({
    success: true,
    stages: stages('createBucket', 'versioning', 'encryption', 'publicAccessBlock'),
  });
  expect(await s3.send(new GetBucketVersioningCommand({ Bucket }))).toMatchObject({ Status: 'Enabled' });
  const lock = await s3.send(new GetObjectLockConfigurationCommand({ Bucket }));
  expect(lock.ObjectLockConfiguration?.ObjectLockEnabled).toBe('Enabled');
  const encryption = await s3.send(new GetBucketEncryptionCommand({ Bucket }));
  expect(encryption.ServerSideEncryptionConfiguration?.Rules).toEqual([
    {
      ApplyServerSideEncryptionByDefault: { SSEAlgorithm: 'aws:kms', KMSMasterKeyID: kmsKeyArn },
      BucketKeyEnabled: true,
    },
  ]);
  expect(await publicAccess(Bucket)).toEqual({ ...blocking(true), BlockPublicAcls: false });
});

test('a website is made once the user agrees, with pages to begin with', async () => {
  // A Region in China belongs to another partition, which shows in two places: the website's
  // address ends in “amazonaws.com.cn”, and the policy's resource begins with “arn:aws-cn”. A
  // fixed “arn:aws” would fail here.
  const reply = await create('shop', website, 'cn-north-1');
  expect(reply).toEqual({
    success: true,
    bucketCreated: true,
    partial: false,
    stages: stages(
      'createBucket',
      'publicAccessBlock',
      'websiteConfiguration',
      'publicReadPolicy',
      'sampleWebsite',
    ),
    websiteUrl: 'http://shop.s3-website.cn-north-1.amazonaws.com.cn',
  });
  // Matching an array also compares its length, so this holds only if the user was asked exactly
  // once. Cancel is both the default and what closing the question means, so pressing Enter does
  // not make a bucket public.
  expect(questions).toMatchObject([
    {
      type: 'warning',
      title: 'Review public static website creation',
      message: 'Create public website bucket “shop”?',
      detail: [
        'Profile: work',
        'Region: cn-north-1',
        'Bucket: shop',
        '',
        'This will disable all four bucket-level S3 Public Access Block settings and add a public s3:GetObject policy for every object in this bucket.',
        'Account-level Public Access Block settings may still prevent the public policy from taking effect.',
      ].join('\n'),
      buttons: ['Cancel', 'Create public website'],
      defaultId: 0,
      cancelId: 0,
    },
  ]);
  const Bucket = 'shop';
  expect(await publicAccess(Bucket)).toEqual(blocking(false));
  expect(await s3.send(new GetBucketWebsiteCommand({ Bucket }))).toMatchObject({
    IndexDocument: { Suffix: 'index.html' },
    ErrorDocument: { Key: 'error.html' },
  });
  // The policy is compared as text, so the order of its keys and the lack of spaces count too.
  expect((await s3.send(new GetBucketPolicyCommand({ Bucket }))).Policy).toBe(
    '{"Version":"2012-10-17","Statement":[{"Sid":"PublicReadGetObject","Effect":"Allow","Principal":"*",' +
      '"Action":"s3:GetObject","Resource":"arn:aws-cn:s3:::shop/*"}]}',
  );
  for (const Key of ['index.html', 'error.html']) {
    const { Body, ContentType } = await s3.send(new GetObjectCommand({ Bucket, Key }));
    expect(ContentType).toBe('text/html; charset=utf-8');
    // The expected text comes from the resources themselves, so a change to the pages needs no
    // change here.
    const page = await readFile(join(resourcesFolder, 'sample-website', Key), 'utf8');
    expect(await Body?.transformToString()).toBe(page);
  }
});

test('one page can stand for all of a website, and pages that are there already stay', async () => {
  // Without its spaces the index document has the same key as the error document, so one object
  // has to serve as both.
  const one = { enabled: true, indexDocument: ' app.html ', errorDocument: 'app.html' };
  expect(await create('one-page', { staticWebsiteHosting: one })).toMatchObject({ success: true });
  const page = await s3.send(new GetObjectCommand({ Bucket: 'one-page', Key: 'app.html' }));
  expect(await page.Body?.transformToString()).toContain('This website is ready');

  const own = { Bucket: 'shop', Key: 'index.html' };
  aws.fault('PutBucketPolicy', {
    times: 1,
    // The policy is the stage just before the sample pages. The user's own page therefore appears
    // after all checks of the name but before the upload, which must not replace it.
    meanwhile: () => s3.send(new PutObjectCommand({ ...own, Body: 'My own' })),
  });
  expect(await create('shop', website)).toMatchObject({ success: true });
  const { Body } = await s3.send(new GetObjectCommand(own));
  expect(await Body?.transformToString()).toBe('My own');
});

describe('nothing is made', () => {
  // This runs after each test of the group and covers only what the app sends. Two of the tests
  // make a bucket with s3 themselves, so aws.requests must not count that client's requests.
  afterEach(() => expect(aws.requests('CreateBucket')).toEqual([]));

  test.each<[string, Parameters<typeof create>, object]>([
    ['without a name', [' '], { code: 'InvalidParameter_BucketName', error: 'Bucket name is required.' }],
    ['with a name that breaks the rules', ['My'], { code: 'InvalidBucketName' }],
    [
      'without a Region',
      ['letters', undefined, ' '],
      { code: 'InvalidParameter_Region', error: 'Region is required.' },
    ],
    [
      'in what is no Region',
      ['letters', undefined, 'a.example/'],
      { error: 'Invalid AWS region: a.example/' },
    ],
    [
      'that is to show what S3 cannot show to everybody',
      ['shop', { ...website, defaultEncryption: { type: 'SSE-KMS' } }],
      { error: expect.stringContaining('KMS') },
    ],
  ])('%s', async (_, input, refusal) => {
    expect(await create(...input)).toMatchObject({ success: false, ...refusal });
    // These inputs are refused before anything is sent, even the search for the name.
    expect(aws.requests()).toEqual([]);
  });

  test('without a sign-in', async () => {
    session.signOut();
    expect(await create('letters')).toEqual({
      success: false,
      error: 'S3 client not initialised.',
      code: 'NotLoggedIn',
    });
  });

  test('under the name of a bucket that the user has, wherever it is', async () => {
    // The bucket is in eu-west-1 while create asks for us-east-1. HeadBucket finds it all the
    // same, so findBucket says “open” and refuseTaken fails.
    const CreateBucketConfiguration = { LocationConstraint: 'eu-west-1' } as const;
    await s3.send(new CreateBucketCommand({ Bucket: 'far-away', CreateBucketConfiguration }));
    for (const name of ['photos', 'far-away'])
      expect(await create(name, website)).toEqual({
        success: false,
        code: 'BucketAlreadyExists',
        error: `A bucket named “${name}” already exists, and this profile can already open it. Choose a different name, or open the existing bucket.`,
      });
    // The options ask for a website, but the name is looked up first, so nobody has to agree to a
    // bucket that cannot be made.
    expect(questions).toEqual([]);
  });

  test('under the name of a bucket that may be the user’s own, but is closed to them', async () => {
    // With a 403 findBucket says “closed”. As the Region is us-east-1, refuseTaken then lists the
    // account's buckets, finds “photos” among them and can say that it is in this account.
    aws.fault('HeadBucket', { status: 403 });
    expect(await create('photos')).toEqual({
      success: false,
      code: 'BucketAlreadyExists',
      error:
        "A bucket named “photos” already exists in this account, but this profile isn't allowed to open it. Choose a different name.",
    });
    // The 403 of HeadBucket still holds. Now the list is refused as well, so isInAccount gives
    // undefined and the message leaves out whose bucket it is.
    aws.fault('ListBuckets', { status: 403, code: 'AccessDenied' });
    expect(await create('photos')).toEqual({
      success: false,
      code: 'BucketAlreadyExists',
      error:
        "A bucket named “photos” already exists, and this profile isn't allowed to open it. Choose a different name.",
    });
  });

  test('while nobody can tell whether the name is taken', async () => {
    // Without a reply there is no status to go by, so findBucket throws. Taking the silence for a
    // free name could let the settings of an existing bucket be replaced.
    aws.fault('HeadBucket', { cutReplyAfter: 0 });
    expect(await create('photos')).toMatchObject({ success: false });
  });

  test('when the user declines a public website', async () => {
    decide = () => 0;
    expect(await create('shop', website)).toEqual({
      success: false,
      error: 'Static website bucket creation canceled by the user.',
      code: 'USER_CANCELED',
      bucketCreated: false,
      partial: false,
      stages: [],
    });
  });

  // The name was free when the question appeared, so it has to be looked up again after the
  // answer. CreateBucket itself would not tell, as S3 in us-east-1 accepts a second request from
  // the owner of the bucket.
  test('when somebody takes the name while the user thinks about it', async () => {
    decide = async () => {
      await s3.send(new CreateBucketCommand({ Bucket: 'shop' }));
      return 1;
    };
    expect(await create('shop', website)).toMatchObject({ success: false, code: 'BucketAlreadyExists' });
  });

  // The calls are wrapped in functions because session has no value yet when this table is built.
  test.each([
    ['out', () => session.logOut()],
    ['in as somebody else', () => session.signIn(bob)],
  ])('once somebody signs %s, which closes the question', async (_, leave) => {
    let left: unknown;
    decide = async ({ signal }) => {
      // The listener is added before the user leaves, or the signal could fire with nobody
      // listening. If the question came without a signal, this promise would stay open and the
      // test would run out of time.
      const closed = new Promise((resolve) => signal?.addEventListener('abort', resolve));
      left = leave();
      await closed;
      return 0;
    };
    expect(await create('shop', website)).toMatchObject({ success: false, code: 'USER_CANCELED' });
    // Awaited only after create has replied, so the open question does not wait for a sign-out to
    // end.
    await left;
  });

  // Here the answer is yes, but it was given for the earlier connection. It must not lead to a
  // bucket made as bob, so the code is ConnectionChanged and not USER_CANCELED.
  test('once somebody else signs in while the user agrees', async () => {
    decide = () => {
      session.signIn(bob);
      return 1;
    };
    expect(await create('shop', website)).toMatchObject({ success: false, code: 'ConnectionChanged' });
  });
});

test('a name that somebody else has is refused by S3 in its own words', async () => {
  // The 403 alone does not stop the creation: “letters” is not in the account's list, so
  // refuseTaken returns “closed”. The request is sent, and its 409 supplies the code and the
  // message of the reply.
  aws.fault('HeadBucket', { status: 403 });
  const refusal = { code: 'BucketAlreadyExists', message: 'Not available.' };
  aws.fault('CreateBucket', { status: 409, ...refusal });
  expect(await create('letters')).toEqual({ success: false, code: refusal.code, error: refusal.message });
});

describe('when the answer gets lost', () => {
  test.each(['us-east-1', 'eu-west-1'])('the new bucket in %s is found and set up', async (region) => {
    // The bucket is made, but the first reply is lost. A repeated request then meets the user's
    // own bucket, which S3 takes as new in us-east-1 and refuses in other Regions, hence the two
    // cases.
    aws.fault('CreateBucket', { times: 1, cutReplyAfter: 0 });
    expect(await create('letters', {}, region)).toMatchObject({ success: true, bucketCreated: true });
    // Now every reply to CreateBucket is lost, so success can only come from looking for the
    // bucket afterwards.
    aws.fault('CreateBucket', { cutReplyAfter: 0 });
    expect(await create('notes', {}, region)).toMatchObject({ success: true, bucketCreated: true });
    expect(await publicAccess('notes')).toEqual(blocking(true));
  });

  test('a bucket that was not made is none', async () => {
    // This time the request is cut and not the reply, so the server makes nothing. The search then
    // finds the name free, and the reply must be a plain failure without doubt about the bucket.
    aws.fault('CreateBucket', { cutRequestAfter: 0 });
    const reply = await create('letters');
    expect(reply).toMatchObject({ success: false });
    expect(reply).not.toMatchObject({ error: expect.stringContaining('has not told') });
    expect(await exists('letters')).toBe(false);
  });

  test('nobody claims to know what cannot be found out', async () => {
    aws.fault('CreateBucket', { cutReplyAfter: 0 });
    // The first HeadBucket goes through and finds the name free, otherwise nothing would be
    // created at all. Those after it get no reply, so it stays open whether the bucket exists.
    aws.fault('HeadBucket', { after: 1, cutReplyAfter: 0 });
    expect(await create('letters')).toMatchObject({
      success: false,
      error: expect.stringContaining('has not told whether it created the bucket'),
    });
  });
});

test('a bucket that cannot be set up as asked is told as such, and later stages are left alone', async () => {
  // On a compatible server this would do.
  aws.fault('PutPublicAccessBlock', { status: 501, code: 'NotImplemented', message: 'Not here.' });
  // The expected list has four entries: createBucket and versioning done, encryption skipped, then
  // the failure. The three website stages are missing because configureNewBucket returns at the
  // first stage that fails.
  expect(await create('shop', { ...website, versioningEnabled: true })).toEqual({
    success: false,
    partial: true,
    bucketCreated: true,
    code: 'NotImplemented',
    error: 'Bucket “shop” was created, but its requested configuration is incomplete: Not here.',
    stages: [
      ...stages('createBucket', 'versioning').slice(0, 3),
      { name: 'publicAccessBlock', status: 'failed', error: 'Not here.', code: 'NotImplemented' },
    ],
  });
  expect(await exists('shop')).toBe(true);
});

test('what S3 has not taken over is told, whatever it has answered before', async () => {
  // All cases run at once, which works because each has a bucket, and so a prepared answer, of its
  // own.
  await Promise.all(
    notTakenOver.map(async ([operation, options, name, error]) => {
      const reply = await create(operation.toLowerCase(), options);
      // NotTakenOver sets no code, and the reply then has “Error” in its place.
      const failed = { name, status: 'failed', error, code: 'Error' };
      expect(reply).toMatchObject({
        success: false,
        partial: true,
        stages: expect.arrayContaining([failed]),
      });
    }),
  );
});

test('S3 may need a moment to know the new bucket', async () => {
  // Both refusals come once and then stop. A stage has to try again after them, unlike after
  // NotImplemented, which ends the setup.
  aws.fault('PutBucketVersioning', { times: 1, status: 404, code: 'NoSuchBucket' });
  aws.fault('PutPublicAccessBlock', { times: 1, status: 409, code: 'OperationAborted' });
  expect(await create('letters', { versioningEnabled: true })).toMatchObject({ success: true });
});

test('whoever signs out meanwhile leaves a bucket that is set up', async () => {
  let left: Promise<unknown> | undefined;
  aws.fault('PutBucketVersioning', {
    times: 1,
    meanwhile() {
      // The promise is only kept here. The sign-out happens while the versioning request is under
      // way, and the stages after it must still be able to send theirs.
      left = session.logOut();
    },
  });
  expect(await create('letters', { versioningEnabled: true })).toMatchObject({ success: true });
  // Lets the sign-out finish before the test ends and the session is disposed of.
  await left;
  expect(await publicAccess('letters')).toEqual(blocking(true));
});

test('nobody sets up a bucket that somebody else has made', async () => {
  // Stages ask for the client before each request, so the one after the change of user fails. With
  // a client kept from the start, or bob's taken instead, the setup would go on.
  aws.fault('PutBucketVersioning', { meanwhile: () => session.signIn(bob) });
  expect(await create('letters', { versioningEnabled: true })).toMatchObject({
    partial: true,
    code: 'ConnectionChanged',
  });
  expect(aws.requests('PutPublicAccessBlock')).toEqual([]);
});

/*
 * Runs the website request against a test AWS server, from the session's API down to the S3 call.
 * The tests change the settings of real buckets there, then compare whole answers: URLs by Region,
 * the refusal for a bucket without a website, and what a custom endpoint changes.
 */
import { CreateBucketCommand, PutBucketWebsiteCommand } from '@aws-sdk/client-s3';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { startAwsForTests } from '../../../../test/support/awsForTests.ts';
import { TestBucketSettings } from '../testBucketSettings.ts';

let session: TestBucketSettings;

const aws = await startAwsForTests({ bucket: { Bucket: 'shop' } });
beforeEach(() => {
  session = new TestBucketSettings(aws.credentials);
});
afterEach(() => session[Symbol.dispose]());

/**
 * Keep these two names in step with `config` below, which the answers are compared with.
 */
const host = (Bucket: string) => {
  const WebsiteConfiguration = {
    IndexDocument: { Suffix: 'index.html' },
    ErrorDocument: { Key: '404.html' },
  };
  return aws.client().send(new PutBucketWebsiteCommand({ Bucket, WebsiteConfiguration }));
};
const config = { indexDocument: 'index.html', errorDocument: '404.html' };

test('a website is where its bucket is, whatever Region the window shows', async () => {
  // Another Region than that of "shop", whose URL has "s3-website-us-east-1" with a dash, where
  // this one has "s3-website.eu-central-1" with a dot.
  const CreateBucketConfiguration = { LocationConstraint: 'eu-central-1' } as const;
  await aws.client().send(new CreateBucketCommand({ Bucket: 'blog', CreateBucketConfiguration }));
  await Promise.all([host('shop'), host('blog')]);
  expect(await session.api.getBucketWebsite({ bucketName: 'shop' })).toEqual({
    success: true,
    config,
    websiteUrl: 'http://shop.s3-website-us-east-1.amazonaws.com',
  });
  expect(await session.api.getBucketWebsite({ bucketName: 'blog' })).toEqual({
    success: true,
    config,
    websiteUrl: 'http://blog.s3-website.eu-central-1.amazonaws.com',
  });
});

test('a bucket that is no website says so, and where a compatible server has its websites is not guessed', async () => {
  // Relies on "shop" having no website left from the test above.
  expect(await session.api.getBucketWebsite({ bucketName: 'shop' })).toEqual({
    success: false,
    error: 'Website hosting not enabled',
    code: 'NoSuchWebsiteConfiguration',
  });
  await host('shop');
  session.clients.setEndpointConfig(aws.endpoint);
  expect(await session.api.getBucketWebsite({ bucketName: 'shop' })).toEqual({ success: true, config });
  // Without its query the request reads as a plain listing of the bucket, so the reply has neither
  // an index document nor a redirect.
  aws.fault('GetBucketWebsite', { ignoreQuery: true });
  expect(await session.api.getBucketWebsite({ bucketName: 'shop' })).toMatchObject({
    code: 'NotImplemented',
  });
});

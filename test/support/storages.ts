import { CreateBucketCommand, type S3Client } from '@aws-sdk/client-s3';
import type { Page } from 'playwright-core';
import { type AwsRequest, startLocalAws } from '../aws/index.ts';
import { startBenchServer } from '../bench/s3Server.ts';
import { approveCosts } from './approveCosts.ts';
import { openBucket, signInToServer } from './signInToServer.ts';

/** A storage with the bucket "photos", and how the program signs in to it after each start. */
export interface Storage extends AsyncDisposable {
  client: S3Client;
  env: NodeJS.ProcessEnv;
  requests(operation: string): AwsRequest[];
  /** Lets each of these requests take a while, until the returned function is called. */
  slowDown(operation: string): () => void;
  signIn(page: Page): Promise<void>;
  /** Shows the bucket in a window that was never used before. */
  openBucket(page: Page): Promise<void>;
  /** Accepts the review of costs, which only AWS has. */
  approveCosts(page: Page): Promise<void>;
}

async function amazon(): Promise<Storage> {
  const aws = await startLocalAws();
  const client = aws.client();
  await client.send(new CreateBucketCommand({ Bucket: 'photos' }));
  return {
    client,
    env: { ...aws.env, CORVANE_DEMO_SESSION: '1' },
    requests: (operation) => aws.requests(operation),
    slowDown: (operation) => aws.fault(operation, { delay: 1500 }),
    // The program does it when it starts.
    signIn: async () => {},
    openBucket: (page) => page.getByRole('button', { name: 'Select bucket: photos' }).click(),
    approveCosts,
    [Symbol.asyncDispose]: () => aws.stop(),
  };
}

async function compatibleServer(): Promise<Storage> {
  const server = await startBenchServer({ buckets: { photos: {} } });
  return {
    client: server.client(),
    env: {},
    requests: (operation) => server.requests(operation),
    slowDown() {
      server.delay = 1500;
      return () => {
        server.delay = 0;
      };
    },
    signIn: (page) => signInToServer(page, server),
    openBucket: (page) => openBucket(page, 'photos'),
    approveCosts: async () => {},
    [Symbol.asyncDispose]: () => server[Symbol.asyncDispose](),
  };
}

/** What a journey should work with, and how each starts. */
export const storages = [
  ['AWS', amazon],
  ['a compatible server', compatibleServer],
] as const;

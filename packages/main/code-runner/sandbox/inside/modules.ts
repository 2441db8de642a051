import buffer from 'node:buffer';
import console from 'node:console';
import crypto from 'node:crypto';
import { Agent as HttpAgent } from 'node:http';
import { Agent as HttpsAgent } from 'node:https';
import stream from 'node:stream';
import consumers from 'node:stream/consumers';
import streamPromises from 'node:stream/promises';
import webStreams from 'node:stream/web';
import util from 'node:util';
import types from 'node:util/types';
import * as clientS3 from '@aws-sdk/client-s3';
import * as libStorage from '@aws-sdk/lib-storage';
import * as presigner from '@aws-sdk/s3-request-presigner';
import type { SandboxJob } from './job.ts';
import { createSandboxFs } from './sandboxFs.ts';

/** All that a script can load, by name. */
export function modulesFor(job: SandboxJob): Record<string, unknown> {
  const fs = createSandboxFs(job.scratchDir);
  return {
    '@aws-sdk/client-s3': { ...clientS3, ...boundClients(job) },
    '@aws-sdk/lib-storage': libStorage,
    '@aws-sdk/s3-request-presigner': presigner,
    console,
    util,
    'util/types': types,
    stream,
    'stream/consumers': consumers,
    'stream/promises': streamPromises,
    'stream/web': webStreams,
    buffer,
    crypto,
    fs,
    'fs/promises': fs.promises,
  };
}

/** The clients of the AWS SDK, which sign with the run's keys whatever they are given, and go through the program's proxy. */
function boundClients({ credentials, proxyEnv }: SandboxJob) {
  const { accessKeyId, secretAccessKey, sessionToken } = credentials;
  const keys = { accessKeyId, secretAccessKey, ...(sessionToken && { sessionToken }) };
  const connections = proxyEnv && { keepAlive: true, maxSockets: 50, proxyEnv };
  const agents = connections && {
    httpAgent: new HttpAgent(connections),
    httpsAgent: new HttpsAgent(connections),
  };
  const bind = ({ requestHandler, ...config }: clientS3.S3ClientConfig = {}): clientS3.S3ClientConfig => ({
    ...config,
    requestHandler:
      requestHandler && 'handle' in requestHandler ? requestHandler : { ...agents, ...requestHandler },
    credentials: { ...keys },
  });
  return {
    S3Client: class S3Client extends clientS3.S3Client {
      constructor(config?: clientS3.S3ClientConfig) {
        super(bind(config));
      }
    },
    S3: class S3 extends clientS3.S3 {
      constructor(config?: clientS3.S3ClientConfig) {
        super(bind(config));
      }
    },
  };
}

import { S3Client, type S3ClientConfig } from '@aws-sdk/client-s3';
import type { AccessKey } from './accessKeys.ts';
import { type Answer, Backend } from './backend.ts';
import { awsEnvironment, type ServerAddress } from './environment.ts';
import type { Fault } from './faults.ts';
import { type Feature, notImplemented, usesAny } from './missing/lacks.ts';
import { AwsProxy } from './proxy.ts';
import { type AwsRequest, type Match, matches } from './request.ts';
import { startMoto } from './startMoto.ts';

export type { AccessKey, Answer, AwsRequest, Fault, Match };

export interface LocalAwsOptions {
  /** Keys to know beside `credentials` and those that STS and IAM hand out. */
  accessKeys?: AccessKey[];
  /** For services that moto lacks. The first match answers. */
  answers?: Answer[];
  /** Refuses the headers that belong to these, as some S3-compatible providers do. */
  lacks?: Feature[];
}

/** An AWS of the test's own, over real HTTP on this machine. */
export interface LocalAws extends ServerAddress, AsyncDisposable {
  /** Lets a program's AWS SDK or CLI speak to this AWS alone: `{ env: { ...process.env, ...aws.env } }`. */
  env: NodeJS.ProcessEnv;
  /** To prepare data with, in any Region: its requests are not recorded, and no fault or limit hits them. */
  client(options?: S3ClientConfig): S3Client;
  /** The requests so far, in the order of their arrival. */
  requests(match?: Match): AwsRequest[];
  /** Lets matching requests fail. The returned function ends that. */
  fault(match: Match, fault: Fault): () => void;
  /** Limits all transfers together to so many bytes per second; without a figure it lifts the limit. */
  throttle(bytesPerSecond?: number): void;
  /** Cuts all connections and refuses new ones. The returned function ends that. */
  disconnect(): Promise<() => Promise<void>>;
  /** Lets restores of archived objects take until the returned function is called. Otherwise they end at once. */
  holdRestores(): Promise<() => Promise<void>>;
  /** Forgets the requests, the faults and the limit, but no data. */
  reset(): void;
  /** Deletes all data. */
  erase(): Promise<void>;
  stop(): Promise<void>;
}

/** Starts one in about a second. Stop it in `afterAll`, or declare it with `await using`. */
export async function startLocalAws({
  accessKeys = [],
  answers = [],
  lacks = [],
}: LocalAwsOptions = {}): Promise<LocalAws> {
  const region = 'us-east-1';
  const credentials = {
    accessKeyId: 'AKIACORVANELOCALTEST',
    secretAccessKey: 'local+secret/for+corvane/tests+only/0001',
  };
  let requests: AwsRequest[] = [];
  const moto = await startMoto();
  const backend = new Backend(moto.endpoint, [credentials, ...accessKeys], answers);
  const proxy = new AwsProxy(backend, (request) => requests.push(request));
  const quiet = new AwsProxy(backend);
  const refuseLacking = () => proxy.faults.add(usesAny(lacks), notImplemented);
  refuseLacking();
  const [endpoint, quietEndpoint] = await Promise.all([proxy.start(), quiet.start()]);
  const stop = async () => {
    await Promise.all([proxy.stop(), quiet.stop()]);
    backend.stop();
    await moto.stop();
  };
  return {
    endpoint,
    region,
    credentials,
    get env() {
      return awsEnvironment({ endpoint, region, credentials });
    },
    // A new one each time: one that follows two redirects at once may keep a wrong Region for all that it sends later.
    client: (options) =>
      new S3Client({ endpoint: quietEndpoint, region, credentials, followRegionRedirects: true, ...options }),
    requests: (match = {}) => requests.filter((request) => matches(request, match)),
    fault: (match, fault) => proxy.faults.add(match, fault),
    throttle: (bytesPerSecond) => proxy.line.limit(bytesPerSecond),
    async disconnect() {
      await proxy.stop();
      return async () => void (await proxy.start(Number(new URL(endpoint).port)));
    },
    holdRestores: () => backend.holdRestores(),
    reset() {
      requests = [];
      proxy.faults.clear();
      refuseLacking();
      proxy.line.limit();
    },
    erase: () => backend.erase(),
    stop,
    [Symbol.asyncDispose]: stop,
  };
}

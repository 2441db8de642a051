import { once } from 'node:events';
import { mkdtempSync, rmSync } from 'node:fs';
import http from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { S3Client } from '@aws-sdk/client-s3';
import type { MultiDownloadJob } from '@corvane/bridge/transfers/multiDownload.ts';
import { storesIn } from '../../testing/testStores.ts';
import { ObjectFetcher } from '../downloads/objectFetcher.ts';
import { TestStorage } from '../downloads/testStorage.ts';
import { setOutputPaths } from './archivePaths.ts';
import { MultiDownloadJobs } from './multiDownloadJobs.ts';

/** For tests: the jobs of a program, with a storage of the objects that are given by their keys. */
export class TestJobs implements AsyncDisposable {
  readonly folder = mkdtempSync(join(tmpdir(), 'corvane-jobs-'));
  readonly objects = new Map<string, TestStorage>();
  readonly #server = http.createServer((request, response) => {
    const key = decodeURIComponent(new URL(request.url!, 'http://host').pathname.replace(/^\/b\//, ''));
    const object = this.objects.get(key);
    this.requested.push(key);
    if (!object) response.writeHead(404).end('<Error><Code>NoSuchKey</Code></Error>');
    else if ((request.headers['if-match'] ?? object.eTag) !== object.eTag) response.writeHead(412).end();
    else object.answer(request, response);
  });
  /** The keys, in the order of the requests. */
  readonly requested: string[] = [];
  /** Hears of each change, as the window does. */
  onChange: ((job: MultiDownloadJob) => void) | undefined;
  identity = 'ada';
  freeBytes: number | undefined;
  /** Nothing is reached then. */
  isOffline = false;
  jobs = this.restart();

  static async start(objects: Record<string, string | Buffer>): Promise<TestJobs> {
    const test = new TestJobs();
    for (const [key, content] of Object.entries(objects)) test.put(key, content);
    await once(test.#server.listen(0, '127.0.0.1'), 'listening');
    return test;
  }

  put(key: string, content: string | Buffer): TestStorage {
    const object = new TestStorage({ content: Buffer.from(content) });
    this.objects.set(key, object);
    return object;
  }

  /** The jobs as they are after the end of the program, whatever it was. */
  restart(): MultiDownloadJobs {
    this.jobs = new MultiDownloadJobs({
      shell: storesIn(this.folder),
      identity: {
        currentOwner: () => ({ identity: this.identity, endpoint: 'aws', profileName: this.identity }),
      },
      emit: (job) => this.onChange?.(job),
      freeBytes: async () => this.freeBytes,
      openFetcher: (signal) => {
        const client = this.#client();
        return new ObjectFetcher({
          send: async (command, options) => {
            if (this.isOffline) throw Object.assign(new Error('No way there.'), { code: 'ENETUNREACH' });
            return client.send(command, options);
          },
          // With these options there is no thread, which takes longer to start than all that it would do here.
          networkOptions: { sources: [], allowSelfSigned: true },
          signal,
        });
      },
    });
    return this.jobs;
  }

  /** A job for all objects as they are now. */
  async create(
    output: MultiDownloadJob['output'] = 'folder',
    parent = this.folder,
  ): Promise<MultiDownloadJob> {
    const entries = [...this.objects].map(([key, { content, eTag }]) => ({
      key,
      size: content.length,
      eTag,
      archivePath: key,
    }));
    await setOutputPaths(entries);
    const destination = join(parent, output === 'zip' ? 'all.zip' : 'all');
    return this.jobs.createJob({ bucketName: 'b', entries, output, destination });
  }

  /** Starts a job, and answers how it has ended. */
  async run(id: string): Promise<MultiDownloadJob> {
    this.jobs.start(id);
    await this.jobs.waitFor(id);
    return this.jobs.listJobs().find((job) => job.id === id)!;
  }

  #client(): S3Client {
    const credentials = { accessKeyId: 'test', secretAccessKey: 'test' };
    const endpoint = `http://127.0.0.1:${(this.#server.address() as AddressInfo).port}`;
    return new S3Client({ endpoint, region: 'us-east-1', credentials, forcePathStyle: true, maxAttempts: 1 });
  }

  async [Symbol.asyncDispose](): Promise<void> {
    await this.jobs.shutdown();
    const closed = once(this.#server.close(), 'close');
    this.#server.closeAllConnections();
    await closed;
    rmSync(this.folder, { recursive: true });
  }
}

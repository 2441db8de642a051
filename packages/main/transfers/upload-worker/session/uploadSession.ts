import type { S3Client, S3ClientConfig } from '@aws-sdk/client-s3';
import { createCompatibleS3Client, type WorkerCredentials } from '../../../connections/index.ts';
import type { CliKeys } from './cliKeys.ts';
import { uploadRequestHandler } from './uploadRequestHandler.ts';

/** What the worker was told of one sign-in, with the S3 clients made from it. New credentials make a new one. */
export class UploadSignIn {
  readonly cliKeys: CliKeys | undefined;
  /** The server has refused the keys because their time is over. */
  hasExpired = false;
  readonly #credentials: WorkerCredentials;
  /** A sign-in is known under another identity as soon as AWS has said who it is. */
  readonly #identities: Set<string | null>;
  /** By Region. */
  readonly #clients = new Map<string, S3Client>();

  constructor(credentials: WorkerCredentials, cliKeys?: CliKeys) {
    this.#credentials = credentials;
    this.#identities = new Set([credentials.editIdentity]);
    this.cliKeys = cliKeys;
  }

  /** Whether uploads of an identity may use the session's keys. */
  belongsTo(identity: string): boolean {
    return this.#identities.has(identity);
  }

  addIdentity(identity: string | null): void {
    // An AWS CLI login can pass to somebody else while the session stays.
    if (this.cliKeys) this.#identities.clear();
    this.#identities.add(identity);
  }

  getOrCreateClient(region: string): S3Client {
    let client = this.#clients.get(region);
    if (!client) {
      client = this.#createClient(region);
      this.#clients.set(region, client);
    }
    return client;
  }

  /** Lets later requests ask for new keys. Requests under way are not disturbed. */
  clearClients(): void {
    this.#clients.clear();
    this.cliKeys?.forget();
  }

  /** Closes all connections; later requests open new ones. */
  hangUp(): void {
    for (const client of this.#clients.values()) client.config.requestHandler.destroy?.();
  }

  #createClient(region: string): S3Client {
    const { endpointConfig, networkOptions } = this.#credentials;
    return createCompatibleS3Client({
      region,
      endpoint: endpointConfig,
      credentials: this.#keysFor(region),
      requestHandler: uploadRequestHandler(networkOptions),
    });
  }

  #keysFor(region: string): NonNullable<S3ClientConfig['credentials']> {
    const { cliKeys } = this;
    if (cliKeys) return () => cliKeys.get(region);
    const { credentials } = this.#credentials;
    if (!credentials) throw new Error('No credentials available in upload worker');
    return credentials;
  }
}

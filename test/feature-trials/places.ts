import { hash } from 'node:crypto';
import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import {
  GetObjectCommand,
  ListObjectsV2Command,
  ListObjectVersionsCommand,
  S3Client,
} from '@aws-sdk/client-s3';
import { hasCode } from '../../packages/main/errors/awsErrors.ts';
import { bareETag } from '../../packages/main/s3/eTags.ts';
import { PARTIAL_SUFFIX } from '../../packages/main/transfers/downloads/partialPaths.ts';
import { idOf } from '../sync-trials/contents.ts';

export const bucket = 'photos';

/** A storage as those see it who look from outside. */
export interface Storage {
  name: 'here' | 'there';
  /** Of requests that no fault hits. */
  quietEndpoint: string;
  endpoint: string;
  keys: { accessKeyId: string; secretAccessKey: string };
}

export interface FoundText {
  id: string;
  /** A local path, or a key behind the name of its storage, as in "here:one/a". */
  at: string;
  /** Of an object, without quotes. */
  eTag?: string;
}

/** All places where texts can be. */
export class Places {
  readonly clients: ReadonlyMap<string, S3Client>;
  readonly #folder: string;
  /** Texts by the ETags of their objects. */
  readonly #known = new Map<string, string | undefined>();

  /** `folder` is that of the user's own files. */
  constructor(storages: readonly Storage[], folder: string) {
    this.#folder = folder;
    const clientOf = ({ quietEndpoint: endpoint, keys: credentials }: Storage) =>
      new S3Client({
        endpoint,
        credentials,
        region: 'us-east-1',
        responseChecksumValidation: 'WHEN_REQUIRED',
      });
    this.clients = new Map(storages.map((storage) => [storage.name, clientOf(storage)]));
  }

  /** Also looks into these files. It does so twice: what is just being moved may be missed once. */
  async see(files: readonly string[]): Promise<FoundText[]> {
    const found = [...(await this.#look(files)), ...(await this.#look(files))];
    return [...new Map(found.map((text) => [`${text.id} ${text.at}`, text])).values()];
  }

  async #look(files: readonly string[]): Promise<FoundText[]> {
    const objects = await Promise.all([...this.clients.keys()].map((name) => this.#objects(name)));
    return [...objects.flat(), ...[...files, ...filesIn(this.#folder)].flatMap(textAt)];
  }

  async #objects(name: string): Promise<FoundText[]> {
    const { Contents = [] } = await this.clients
      .get(name)!
      .send(new ListObjectsV2Command({ Bucket: bucket }));
    const found = Contents.filter(({ Key }) => !Key!.endsWith('/')).map(async ({ Key, ETag }) => {
      const id = await this.#read(name, Key!, ETag!);
      return id ? { id, at: `${name}:${Key}`, eTag: bareETag(ETag) } : [];
    });
    return (await Promise.all(found)).flat();
  }

  /** Texts of objects with those of their earlier versions. */
  async seeVersions(): Promise<(FoundText & { versionId: string })[]> {
    const versions = [...this.clients].map(async ([name, client]) => {
      const { Versions = [] } = await client.send(new ListObjectVersionsCommand({ Bucket: bucket }));
      const found = Versions.map(async ({ Key, ETag, VersionId: versionId = 'null' }) => {
        const id = await this.#read(name, Key!, ETag!, versionId);
        return id ? { id, at: `${name}:${Key}`, versionId } : [];
      });
      return (await Promise.all(found)).flat();
    });
    return (await Promise.all(versions)).flat();
  }

  async #read(name: string, Key: string, eTag: string, VersionId?: string): Promise<string | undefined> {
    if (this.#known.has(eTag)) return this.#known.get(eTag);
    try {
      const command = new GetObjectCommand({ Bucket: bucket, Key, IfMatch: eTag, VersionId });
      const { Body } = await this.clients.get(name)!.send(command);
      const id = textOf(Buffer.from(await Body!.transformToByteArray()));
      this.#known.set(eTag, id);
      return id;
    } catch (error) {
      // It was replaced meanwhile.
      if (hasCode(error, 'NoSuchKey', 'PreconditionFailed', 'NotFound')) return undefined;
      throw error;
    }
  }
}

/** What somebody has written, also into an encrypted vault. */
const textOf = (bytes: Buffer) =>
  bytes.toString('latin1', 0, 18) === 'age-encryption.org' ? `sealed-${hash('md5', bytes)}` : idOf(bytes);

function filesIn(folder: string): string[] {
  const entries = readdirSync(folder, { recursive: true, withFileTypes: true });
  return entries
    .filter(({ name }) => !name.startsWith('.') && !name.endsWith(PARTIAL_SUFFIX))
    .filter((entry) => entry.isFile())
    .map((entry) => join(entry.parentPath, entry.name));
}

function textAt(at: string): FoundText[] {
  try {
    const id = textOf(readFileSync(at));
    return id ? [{ id, at }] : [];
  } catch (error) {
    if (hasCode(error, 'ENOENT')) return [];
    throw error;
  }
}

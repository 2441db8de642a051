import { randomBytes, randomUUID } from 'node:crypto';
import { rm, stat } from 'node:fs/promises';
import { basename, join } from 'node:path';
import { DeleteObjectCommand, GetObjectCommand, PutObjectCommand, type S3Client } from '@aws-sdk/client-s3';
import type { Owner } from '@corvane/bridge/connections/owner.ts';
import type { OpenVault, VaultFile, VaultPlace } from '@corvane/bridge/vault/requests.ts';
import { vaultRequests } from '@corvane/bridge/vault/requests.ts';
import { RunFolder } from '../code-runner/index.ts';
import {
  type BackgroundOwner,
  holdClient,
  type RunningWork,
  type SignedIn,
  SignInRuns,
} from '../connections/index.ts';
import { renamePatiently } from '../disk/renamePatiently.ts';
import { isMissing } from '../errors/awsErrors.ts';
import { codedError } from '../errors/codedError.ts';
import { findObject } from '../s3/findObject.ts';
import { FolderListing, type ListedObject } from '../s3/listing/folderListing.ts';
import { listPage } from '../s3/listing/listPage.ts';
import { writeOnCondition } from '../s3/writeOnCondition.ts';
import { AnsweringThread } from '../threads/answeringThread.ts';
import { destinationTaken, partialPathFor, placeOf, type Transfers } from '../transfers/index.ts';
import { hiddenNameOf, isKeyFile, keyFileName, keyOfFile, plainSize } from './vaultFormat.ts';
import type { vaultAnswers } from './vaultThread.ts';

export interface VaultServices extends SignedIn {
  transfers: Pick<Transfers, 'uploads' | 'downloads' | 'openFetcher'>;
}

/** A file that holds what opens a vault. */
interface KeyFile {
  key: string;
  content: Uint8Array;
  identity: string;
}

interface OpenedVault extends VaultPlace {
  owner: Owner;
  client: () => S3Client;
  /** New files get the first. */
  keys: [KeyFile, ...KeyFile[]];
  /** The listed files, with the key that opens each. */
  files: Map<string, ListedObject & { identity: string; name: string }>;
}

interface VaultRun {
  isUpload: boolean;
}

/** What tells how much of a file is done, from 0 to 100. */
type Tell = (percent: number) => void;

/** Larger ones are no keys: somebody has put another file there. */
const largestKeyFile = 10_000;

/** The vaults that are open, whose keys are in this process alone, and forgotten with the sign-in. */
export class Vaults extends SignInRuns<VaultRun> implements BackgroundOwner {
  readonly name = 'encrypted vaults';
  readonly requests = { add: vaultRequests.zavuVaultAddFile, download: vaultRequests.zavuVaultDownloadFile };
  readonly #services: VaultServices;
  readonly #open = new Map<string, OpenedVault>();
  /** The window and all else go on while a file is encrypted. */
  readonly #thread = new AnsweringThread<typeof vaultAnswers>(new URL('./vaultThread.ts', import.meta.url));

  constructor(services: VaultServices) {
    super(services.identity);
    this.#services = services;
  }

  /** Makes a vault where there is none, and opens it. */
  async initialize(place: VaultPlace, password: string): Promise<OpenVault> {
    const client = this.#holdClient();
    const { keyFiles, hidden } = await listVault(client, place);
    if (keyFiles.length) throw codedError('VaultExists', 'There is a vault in this folder already.');
    if (hidden.length) throw keyMissing(hidden.length);
    const { keyFile } = await this.#thread.ask('makeKey', password);
    // Whoever makes one at the same moment gives it another name: no key takes the place of another.
    const key = place.prefix + keyFileName(randomBytes(12).toString('hex'));
    await writeKeyFile(client, place, key, keyFile);
    const { keyFiles: now } = await listVault(client, place);
    const [first] = now.map((file) => file.key).sort();
    if (first !== undefined && first !== key) {
      // Nothing is encrypted with the new key yet.
      await client().send(new DeleteObjectCommand({ Bucket: place.bucketName, Key: key }));
      throw codedError(
        'VaultExists',
        'Somebody has just made a vault in this folder. Open it with its password.',
      );
    }
    return await this.open(place, password);
  }

  async open(place: VaultPlace, password: string): Promise<OpenVault> {
    const client = this.#holdClient();
    const { keyFiles, hidden } = await listVault(client, place);
    if (!keyFiles.length)
      throw hidden.length
        ? keyMissing(hidden.length)
        : codedError('NoVault', 'There is no vault in this folder.');
    const read = password ? await readKeyFiles(client, place, keyFiles) : [];
    const contents = read.map(({ content }) => content);
    const opened = password ? await this.#thread.ask('openKeys', { password, keyFiles: contents }) : [];
    const [first, ...others] = opened.flatMap((identity, index) =>
      identity ? { ...read[index]!, identity } : [],
    );
    if (!first) throw codedError('WrongPassword', 'This password opens nothing here.');
    const keys: OpenedVault['keys'] = [first, ...others];
    const names = await this.#thread.ask('readNames', {
      identities: keys.map(({ identity }) => identity),
      hidden: hidden.map(({ name }) => name),
    });
    const files: OpenedVault['files'] = new Map();
    names.forEach((read, index) => {
      const { object } = hidden[index]!;
      if (read) files.set(object.key, { ...object, ...read });
    });
    const vaultId = randomUUID();
    const owner = this.#services.identity.currentOwner()!;
    this.#open.set(vaultId, { ...place, owner, client, keys, files });
    return {
      vaultId,
      files: [...files.values()].map(describe).sort((one, other) => one.name.localeCompare(other.name)),
      unreadable: names.filter((read) => !read).length,
    };
  }

  close(vaultId: string): void {
    this.#open.delete(vaultId);
  }

  /** Encrypts a file of this computer and adds it, also beside one of the same name. */
  async addFile(vaultId: string, path: string, tell: Tell): Promise<VaultFile> {
    const vault = this.#vault(vaultId);
    const { bucketName, prefix, client, owner } = vault;
    const [keyFile] = vault.keys;
    const { identity } = keyFile;
    const findKeyFile = () => findObject(client(), bucketName, keyFile.key);
    if (!(await findKeyFile())) throw keyMissing(vault.files.size);
    const name = basename(path);
    const key = keyOfFile(prefix, await this.#thread.ask('hideName', { identity, name }));
    return await this.begin({ isUpload: true }, async (signal) => {
      await using folder = await RunFolder.create('corvane-vault-');
      const { size: plain } = await stat(path);
      const sealed = join(folder.path, 'file.age');
      const { size } = await this.#ask('encryptFile', { identity, from: path, to: sealed }, signal, (read) =>
        tell(share(read, plain) / 2),
      );
      const result = await this.#services.transfers.uploads.uploadOverseen(
        {
          bucketName,
          s3Key: key,
          filePath: sealed,
          owner,
          knownSize: Promise.resolve(size),
          overseer: { onProgress: (sent) => tell(50 + share(sent, size) / 2) },
        },
        { ifNoneMatch: '*', contentType: 'application/octet-stream', hasWebsiteHosting: false },
        signal,
      );
      signal.throwIfAborted();
      if (!result.success)
        throw codedError(result.code ?? 'UploadFailed', result.error ?? 'The file could not be sent.');
      // Without it, nobody could open the new file.
      if (!(await findKeyFile())) await writeKeyFile(client, vault, keyFile.key, keyFile.content);
      const added = {
        key,
        name,
        identity,
        size,
        eTag: result.etag,
        storageClass: 'STANDARD',
        lastModified: new Date(),
      };
      vault.files.set(key, added);
      return describe(added);
    });
  }

  /** What a file is called. */
  nameOf(vaultId: string, key: string): string {
    return this.#file(vaultId, key).name;
  }

  /** Saves a file. It takes its place only once it was received whole and proved to be unchanged. */
  async download(vaultId: string, key: string, path: string, tell: Tell): Promise<void> {
    const { bucketName } = this.#vault(vaultId);
    const { size, eTag, identity } = this.#file(vaultId, key);
    const { downloads, openFetcher } = this.#services.transfers;
    const place = await placeOf(path);
    if (!downloads.takeDestination(place)) throw codedError('DestinationTaken', destinationTaken);
    const partial = partialPathFor(path);
    const sealed = `${partial}.age`;
    try {
      await this.begin({ isUpload: false }, async (signal) => {
        const fetcher = openFetcher(signal);
        let received = 0;
        try {
          await fetcher.fetch(
            { bucket: bucketName, key, size, eTag, finalPath: sealed, mode: 0o600 },
            {
              onBytes(length) {
                received += length;
                tell(share(received, size) / 2);
              },
            },
          );
        } finally {
          await fetcher.close();
        }
        await rm(partial, { force: true });
        await this.#ask('decryptFile', { identity, from: sealed, to: partial }, signal, (read) =>
          tell(50 + share(read, size) / 2),
        );
        signal.throwIfAborted();
        await renamePatiently(partial, path);
      });
    } finally {
      downloads.leaveDestination(place);
      for (const left of [partial, sealed]) await rm(left, { force: true });
    }
  }

  /** Keys are for who has typed their password, and for nobody who signs in later. */
  override onIdentityChanged(): void {
    super.onIdentityChanged();
    this.#open.clear();
  }

  describeWork(): RunningWork | undefined {
    if (!this.isActive()) return undefined;
    const outcome = 'Files on their way into or out of an encrypted vault have to be sent anew.';
    return { phrase: 'encrypted files on their way', rank: 5, outcome, ifLeft: outcome };
  }

  #holdClient(): () => S3Client {
    const client = holdClient(this.#services);
    return () => client();
  }

  #vault(vaultId: string): OpenedVault {
    const vault = this.#open.get(vaultId);
    if (!vault) throw codedError('VaultClosed', 'The vault is closed. Open it again.');
    return vault;
  }

  #file(vaultId: string, key: string) {
    const file = this.#vault(vaultId).files.get(key);
    if (!file) throw codedError('NotFound', 'The file is not in this vault any more.');
    return file;
  }

  /** The thread goes on with a file to its end, so it is ended with what is not wanted any more. */
  async #ask<Name extends 'encryptFile' | 'decryptFile'>(
    name: Name,
    job: Parameters<(typeof vaultAnswers)[Name]>[0],
    signal: AbortSignal,
    onNews: (read: number) => void,
  ): Promise<Awaited<ReturnType<(typeof vaultAnswers)[Name]>>> {
    const end = () => void this.#thread.end();
    signal.addEventListener('abort', end);
    try {
      return await this.#thread.ask(name, job, { signal, onNews });
    } finally {
      signal.removeEventListener('abort', end);
    }
  }
}

const keyMissing = (files: number) =>
  codedError(
    'KeyMissing',
    `The vault's key file is not in this folder any more, and without it nobody can open the vault${files ? ` and its ${files} ${files === 1 ? 'file' : 'files'}` : ''}. Its name begins with "vault-key-". Bring it back from the folder that it was moved to, from the bucket's earlier versions, or from a backup.`,
  );

/** Fails where there is a file of that name, as no key takes the place of another. */
async function writeKeyFile(
  client: () => S3Client,
  { bucketName }: VaultPlace,
  key: string,
  content: Uint8Array,
): Promise<void> {
  await writeOnCondition({ client: client(), bucketName, key }, { IfNoneMatch: '*' }, (condition) =>
    client().send(
      new PutObjectCommand({
        Bucket: bucketName,
        Key: key,
        Body: content,
        ContentType: 'application/octet-stream',
        ...condition,
      }),
    ),
  );
}

async function listVault(client: () => S3Client, { bucketName, prefix }: VaultPlace) {
  const listing = new FolderListing((ContinuationToken) =>
    listPage(client(), {
      Bucket: bucketName,
      Prefix: prefix || undefined,
      Delimiter: '/',
      ContinuationToken,
    }),
  );
  const objects: ListedObject[] = [];
  for await (const page of listing) objects.push(...page);
  if (listing.isCutShort) throw codedError('InvalidResponse', 'The server did not list the whole folder.');
  return {
    keyFiles: objects.filter(
      ({ key, size }) => isKeyFile(key.slice(prefix.length)) && size <= largestKeyFile,
    ),
    /** The files, with their encrypted names. */
    hidden: objects.flatMap((object) => {
      const name = hiddenNameOf(object.key.slice(prefix.length));
      return name === undefined ? [] : [{ object, name }];
    }),
  };
}

/** Without those that have just gone: whoever makes a vault at the same moment as somebody else takes his key away again. */
async function readKeyFiles(
  client: () => S3Client,
  { bucketName }: VaultPlace,
  files: readonly ListedObject[],
): Promise<Omit<KeyFile, 'identity'>[]> {
  const read = async ({ key }: ListedObject) => {
    try {
      const { Body } = await client().send(new GetObjectCommand({ Bucket: bucketName, Key: key }));
      return [{ key, content: await Body!.transformToByteArray() }];
    } catch (error) {
      if (isMissing(error)) return [];
      throw error;
    }
  };
  return (await Promise.all(files.map(read))).flat();
}

function describe({ key, name, size, lastModified }: ListedObject & { name: string }): VaultFile {
  return { key, name, size: plainSize(size), addedAt: lastModified?.toISOString() };
}

const share = (done: number, all: number) => (all > 0 ? Math.min(100, (100 * done) / all) : 100);

/*
 * Holds the tools that work on storage. Input comes as the assistant sent it, so `bucketOf` and
 * `objectOf` first check its form and whether the place is open. Tools that read answer within
 * fixed limits. Tools that change look the object up, ask the user through `approve`, and then go
 * ahead only if the object is still as it was found. Errors are thrown for the gateway to note and
 * turn into an answer.
 */
import { PutObjectCommand, type S3Client } from '@aws-sdk/client-s3';
import type { AgentAccount, AgentApproval } from '@corvane/bridge/agents/requests.ts';
import type { SavedAccount } from '@corvane/bridge/connections/savedCredentials.ts';
import { listBucketNames } from '../connections/index.ts';
import { isMissing } from '../errors/awsErrors.ts';
import { codedError } from '../errors/codedError.ts';
import type { InventoryDb } from '../local-index/index.ts';
import { searchFreshLocalIndex } from '../local-index/index.ts';
import { ChangedSinceOpened, readText, saveText, typeToSave } from '../objects/index.ts';
import { bucketNameFault, isKey, isText, requireInput } from '../requests/inputs.ts';
import { removeLookedAt } from '../s3/copying/removeSource.ts';
import { findObject, type ObjectHead } from '../s3/findObject.ts';
import { listPage } from '../s3/listing/listPage.ts';
import { searchKeys } from '../s3/listing/searchKeys.ts';
import { versioningOf } from '../s3/versioning.ts';
import { writeIfFree } from '../s3/writeIfFree.ts';
import { isOpen, isPlainKey, openFolders } from './agentAccess.ts';

/** A call that has got as far as its account. */
interface StorageCall {
  /**
   * Belongs to the gateway, which destroys it when `run` has settled, so no work may go on after
   * that.
   */
  client: S3Client;
  account: SavedAccount;
  /** What agents may do there. */
  access: AgentAccount;
  /**
   * Any field can be missing or of any type, so it has to be checked before use.
   */
  input: Record<string, unknown>;
  inventoryDb: InventoryDb;
  /** Returns once the user has agreed to just this change. */
  approve(
    change: Pick<
      AgentApproval,
      'bucketName' | 'key' | 'action' | 'before' | 'after' | 'size' | 'keepsVersions'
    >,
  ): Promise<void>;
}

interface StorageTool {
  /** For the list of what agents have done. */
  action: string;
  /**
   * Makes the gateway check `mayChange` and the profile before `run`. Asking the user is still up
   * to the tool, through `approve`.
   */
  changes?: true;
  run(call: StorageCall): Promise<unknown>;
}

/**
 * Folders and objects together, for one page of a listing.
 */
const pageSize = 200;
const mostHits = 50;
/**
 * Counted for each open folder apart, while `mostHits` counts over all of them. Both are looked at
 * after a whole page, so a page can go beyond them.
 */
const mostScanned = 10_000;
/** Of a text that is read, in characters. */
const longestRead = 64 * 1024;
/** Of a text that is written, in bytes: the user has to be able to look through it. */
const longestWritten = 512 * 1024;

/**
 * By this code the gateway notes the call as blocked and not as failed.
 */
const notOpen = (what: string) => codedError('NotOpen', `The user has not opened ${what} to agents.`);

function bucketOf({ input, access }: StorageCall): string {
  const { bucket } = input;
  // Has to come before the casts below, which rest on it.
  requireInput(bucketNameFault(bucket) === undefined, 'Name a bucket, without "s3://".');
  // One open folder is enough to get past here, so callers still have to check the key or prefix
  // itself.
  if (openFolders(access, bucket as string).length === 0) throw notOpen('this bucket');
  return bucket as string;
}

/** Fails unless the key is one that agents may reach. */
function objectOf(call: StorageCall): { bucketName: string; key: string } {
  const bucketName = bucketOf(call);
  const { key } = call.input;
  // A slash at the end would name a folder.
  requireInput(isKey(key) && !key.endsWith('/'), 'Name the whole key of an object.');
  // `docs/../secret.txt` begins with `docs/`, so its beginning alone would place it in that
  // folder.
  requireInput(isPlainKey(key), 'Keys with "." or ".." between slashes are refused.');
  if (!isOpen(call.access, bucketName, key)) throw notOpen('this object');
  return { bucketName, key };
}

/** What agents can do in an account, by the names of their tools. */
export const storageTools: Readonly<Record<string, StorageTool>> = {
  list_buckets: {
    action: 'List buckets',
    async run({ client, access }) {
      // The list covers the whole account; names without an open folder are dropped before the
      // agent sees them.
      const names = await listBucketNames(client);
      return { buckets: names.filter((name) => openFolders(access, name).length > 0) };
    },
  },

  list_objects: {
    action: 'List a folder',
    async run(call) {
      const bucketName = bucketOf(call);
      // Without a prefix the root of the bucket is meant, which is the empty string.
      const { prefix = '', page } = call.input;
      requireInput(isText(prefix) && isPlainKey(prefix), 'The folder is none.');
      // Say `docs/reports/` is open. Asking for `docs/` returns that folder's full name without a
      // request to S3, and asking for `films/` is refused, because no open folder begins with it.
      if (!isOpen(call.access, bucketName, prefix)) {
        // The way to an open folder may be seen, and nothing beside it.
        const folders = openFolders(call.access, bucketName).filter((folder) => folder.startsWith(prefix));
        if (!folders.length) throw notOpen('this folder');
        return { folders, objects: [] };
      }
      // The delimiter keeps the listing to one level: deeper keys are gathered into folders.
      const listed = await listPage(call.client, {
        Bucket: bucketName,
        Prefix: prefix || undefined,
        Delimiter: '/',
        MaxKeys: pageSize,
        ContinuationToken: isText(page) && page ? page : undefined,
      });
      // The agent sends `nextPage` back as `page`. Anything there that is no text, or is empty,
      // starts again at the first page.
      return {
        folders: listed.CommonPrefixes?.map(({ Prefix }) => Prefix) ?? [],
        objects: (listed.Contents ?? []).map(({ Key, Size, LastModified }) => ({
          key: Key,
          size: Size,
          lastModified: LastModified,
        })),
        nextPage: listed.NextContinuationToken,
      };
    },
  },

  search_objects: {
    action: 'Search a bucket',
    async run(call) {
      const bucketName = bucketOf(call);
      const text = isText(call.input.text) ? call.input.text.trim() : '';
      // Measured after trimming, so one letter between spaces is too short.
      requireInput(text.length >= 2, 'Search for at least 2 characters.');
      // The index goes first. Undefined means that it cannot answer, and then the open folders are
      // gone through one by one.
      const indexed = await searchIndex(call, bucketName, text);
      if (indexed) return indexed;
      const hits: { key: string; size: number }[] = [];
      let isComplete = true;
      for (const folder of openFolders(call.access, bucketName)) {
        let scanned = 0;
        const pages = searchKeys(
          (ContinuationToken) =>
            listPage(call.client, { Bucket: bucketName, Prefix: folder || undefined, ContinuationToken }),
          text,
        );
        for await (const found of pages) {
          hits.push(...found.hits.map(({ key, size }) => ({ key, size })));
          scanned += found.scanned;
          // Turns false when a folder has more pages but a limit ends the search there, for
          // example at 10,000 keys with more to come. It stays false whatever later folders bring.
          isComplete &&= !found.hasMore || (scanned < mostScanned && hits.length < mostHits);
          if (scanned >= mostScanned || hits.length >= mostHits) break;
        }
      }
      return { objects: hits.slice(0, mostHits), isComplete };
    },
  },

  summarize_bucket: {
    action: 'Sum up a bucket',
    async run(call) {
      const bucketName = bucketOf(call);
      // The figures are for the whole bucket, so an open folder in it is not enough. The empty
      // string stands for all of it.
      if (!openFolders(call.access, bucketName).includes('')) throw notOpen('all of this bucket');
      // The index is asked by bucket name alone, and a server at its own endpoint can have a
      // bucket of the same name.
      if (call.account.endpointUrl) throw noIndex();
      // Another account may have filled the index.
      await listPage(call.client, { Bucket: bucketName, MaxKeys: 1 });
      // Comes after the listing, so only an account that may list the bucket learns whether there
      // is an index.
      if (!call.inventoryDb.hasBucketObjects(bucketName)) throw noIndex();
      return await call.inventoryDb.getBucketStats(bucketName);
    },
  },

  read_text: {
    action: 'Read a text',
    async run(call) {
      const { text } = await readText(call.client, objectOf(call));
      // A text of exactly 65,536 characters is still whole; with one more, the end is cut off and
      // `isWhole` is false.
      return { text: text.slice(0, longestRead), isWhole: text.length <= longestRead };
    },
  },

  write_text: {
    action: 'Write a text',
    changes: true,
    async run(call) {
      const address = objectOf(call);
      const { content } = call.input;
      requireInput(isText(content), 'The new text is missing.');
      // Bytes and not characters: an "ä" counts as two.
      requireInput(Buffer.byteLength(content) <= longestWritten, 'A text can have 512 KiB at most.');
      const { client } = call;
      const found = await findObject(client, address.bucketName, address.key);
      // Suspended versioning counts as none.
      const keepsVersions = (await versioningOf(client, address.bucketName)) === 'Enabled';
      // The ETag goes along so that the text shown as `before` is that of the object just found.
      // For a new object it stays undefined.
      const before = found ? (await readText(client, address, found.ETag)).text : undefined;
      // May wait for minutes, and throws unless the user agrees, so nothing below runs without a
      // yes. What he is to see has to be gathered before.
      await call.approve({ ...address, action: 'write', before, after: content, keepsVersions });
      // What was found before the question decides: an existing object must still have its ETag,
      // and a new one needs a key that is still free.
      if (found) await replaceText(client, address, found, content);
      else await createText(client, address, content);
      return { written: address.key };
    },
  },

  delete_object: {
    action: 'Delete an object',
    changes: true,
    async run(call) {
      const address = objectOf(call);
      const { client } = call;
      const found = await findObject(client, address.bucketName, address.key);
      if (!found) throw codedError('NotFound', 'There is no such object.');
      const keepsVersions = (await versioningOf(client, address.bucketName)) === 'Enabled';
      // Shows the size, so the object need not be read and can be of any kind.
      await call.approve({ ...address, action: 'delete', size: found.ContentLength, keepsVersions });
      // What somebody has written meanwhile is not what the user has seen.
      const isGone = await removeUnchanged(client, address, found);
      if (!isGone) throw changedMeanwhile();
      return { deleted: address.key };
    },
  },
};

/** Another account may have filled the index, so it answers only where this one may list the whole bucket itself. */
async function searchIndex(
  { account, access, client, inventoryDb }: StorageCall,
  bucketName: string,
  text: string,
) {
  // Undefined sends the caller on to the listing, here as well as when there is no fresh index.
  if (account.endpointUrl || !openFolders(access, bucketName).includes('')) return undefined;
  const found = await searchFreshLocalIndex(inventoryDb, bucketName, text, mostHits);
  if (!found) return undefined;
  // If this account may not list the bucket, the search fails here and the hits are not given out.
  await listPage(client, { Bucket: bucketName, MaxKeys: 1 });
  const objects = found.results.map(({ key, size }) => ({ key, size }));
  // Exactly 50 hits count as incomplete, since there may be more beyond the limit.
  return { objects, isComplete: objects.length < mostHits };
}

const noIndex = () =>
  codedError('NoIndex', 'The user has no index of this bucket. List its folders instead.');
const changedMeanwhile = () =>
  codedError(
    'ChangedMeanwhile',
    'Somebody has changed the object while the user decided. It was left as it is.',
  );

interface Address {
  bucketName: string;
  key: string;
}

/**
 * Looks again after the wait and returns false, with nothing deleted, if the object is gone or
 * differs. The same bytes written again can have the same ETag, but in a bucket with versions they
 * get a new `VersionId`.
 */
async function removeUnchanged(client: S3Client, address: Address, found: ObjectHead): Promise<boolean> {
  const now = await findObject(client, address.bucketName, address.key);
  if (!now || now.ETag !== found.ETag || now.VersionId !== found.VersionId) return false;
  return await removeLookedAt(client, address, found);
}

async function replaceText(
  client: S3Client,
  address: Address,
  found: ObjectHead,
  content: string,
): Promise<void> {
  const contentType = typeToSave(found.ContentType ?? '', address.key);
  try {
    // Hands over the ETag from before the question as the one to expect, so that a yes covers only
    // the text the user has seen.
    await saveText(() => client, {
      ...address,
      content,
      contentType,
      expectedETag: found.ETag ?? '',
      createBackup: false,
    });
  } catch (error) {
    // An object deleted meanwhile counts as changed too. Other errors pass through as they are.
    if (isMissing(error) || error instanceof ChangedSinceOpened) throw changedMeanwhile();
    throw error;
  }
}

async function createText(client: S3Client, { bucketName, key }: Address, content: string): Promise<void> {
  // The condition from `writeIfFree` has to go into the command, or an object that somebody
  // created during the wait could be overwritten.
  await writeIfFree(client, bucketName, key, (condition) =>
    client.send(
      new PutObjectCommand({
        Bucket: bucketName,
        Key: key,
        Body: content,
        ContentType: typeToSave('', key),
        ...condition,
      }),
    ),
  );
}

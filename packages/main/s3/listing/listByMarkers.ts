import {
  ListMultipartUploadsCommand,
  type ListMultipartUploadsCommandInput,
  type ListMultipartUploadsCommandOutput,
  ListObjectVersionsCommand,
  type ListObjectVersionsCommandInput,
  type ListObjectVersionsCommandOutput,
  type S3Client,
} from '@aws-sdk/client-s3';
import { compareKeys } from './compareKeys.ts';
import { decodeKey } from './decodeKey.ts';
import { refuseOtherKeys, refuseWebPage } from './refuseListing.ts';
import { keepRow, sortByTime, type VersionEntry } from './versionOrder.ts';

export interface VersionPage extends ListObjectVersionsCommandOutput {
  /** Versions and delete markers together, the newest of each key first. */
  entries: VersionEntry[];
}

/** Lists one page of versions and deletions, as exactly as `listPage` does for objects. */
export async function listVersionPage(
  client: S3Client,
  input: ListObjectVersionsCommandInput,
): Promise<ListObjectVersionsCommandOutput> {
  return await askForVersions(client, versionsOf(input), input.Prefix);
}

/** Lists one page of versions and deletions for those who need to know which change came first. That takes longer. */
export async function listVersionsInRow(
  client: S3Client,
  input: ListObjectVersionsCommandInput,
): Promise<VersionPage> {
  const command = versionsOf(input);
  const inRow = keepRow(command);
  const page = await askForVersions(client, command, input.Prefix);
  const entries = inRow(page);
  return { ...page, entries: client.config.isCustomEndpoint ? sortByTime(entries) : entries };
}

/** Lists one page of uploads in parts that were begun and never finished. */
export async function listUploadPage(
  client: S3Client,
  input: ListMultipartUploadsCommandInput,
): Promise<ListMultipartUploadsCommandOutput> {
  const page = await askForUploads(client, { ...input, EncodingType: 'url' });
  // Ceph encodes these keys without saying so. Other servers do not know how to, and a key may itself look encoded.
  if (page.EncodingType !== 'url' && page.Uploads?.some(({ Key }) => Key?.includes('%')))
    decodeUnsaid(page, await askForUploads(client, input), input.Prefix);
  readKeys(page, page.Uploads ?? [], input.Prefix);
  return page;
}

async function askForUploads(
  client: S3Client,
  input: ListMultipartUploadsCommandInput,
): Promise<ListMultipartUploadsCommandOutput> {
  const page = await client.send(new ListMultipartUploadsCommand(input));
  refuseWebPage(page.Bucket ?? page.IsTruncated ?? page.Uploads);
  return page;
}

/** Decodes the keys of a page if the same uploads have other keys in a `plain` one, for which no encoding was asked. */
function decodeUnsaid(
  { Uploads = [] }: ListMultipartUploadsCommandOutput,
  plain: ListMultipartUploadsCommandOutput,
  prefix: string | undefined,
): void {
  const plainKeys = new Map(plain.Uploads?.map(({ UploadId, Key }) => [UploadId, Key]));
  const isEncoded = Uploads.some(
    ({ UploadId, Key }) => plainKeys.has(UploadId) && plainKeys.get(UploadId) !== Key,
  );
  if (!isEncoded) return;
  for (const upload of Uploads) upload.Key &&= decodeKey(upload.Key, prefix);
}

const versionsOf = (input: ListObjectVersionsCommandInput) =>
  new ListObjectVersionsCommand({ ...input, EncodingType: 'url' });

async function askForVersions(
  client: S3Client,
  command: ListObjectVersionsCommand,
  prefix: string | undefined,
): Promise<ListObjectVersionsCommandOutput> {
  const page = await client.send(command);
  refuseWebPage(page.Name ?? page.IsTruncated ?? page.Versions);
  readKeys(page, [...(page.Versions ?? []), ...(page.DeleteMarkers ?? [])], prefix);
  return page;
}

function readKeys(
  page: { EncodingType?: string | undefined; NextKeyMarker?: string | undefined },
  entries: { Key?: string | undefined }[],
  prefix: string | undefined,
): void {
  if (page.EncodingType === 'url') {
    for (const entry of entries) entry.Key &&= decodeKey(entry.Key, prefix);
    // Ceph leaves the marker as the last key is: decoded, that of "a+b" would lead back to "a b".
    const last = entries.reduce((found, { Key = '' }) => (compareKeys(Key, found) > 0 ? Key : found), '');
    if (page.NextKeyMarker !== last) page.NextKeyMarker &&= decodeKey(page.NextKeyMarker, prefix);
  }
  refuseOtherKeys(
    prefix,
    entries.flatMap(({ Key }) => Key || []),
  );
}

import { setTimeout as wait } from 'node:timers/promises';
import { PutObjectCommand, type S3Client } from '@aws-sdk/client-s3';
import type { DropZone, HostedPage, RemovedPages } from '@corvane/bridge/delivery/dropZones.ts';
import { isAccessDenied } from '../../errors/awsErrors.ts';
import { codedError } from '../../errors/codedError.ts';
import { messageOf } from '../../errors/messageOf.ts';
import { requireInput } from '../../requests/inputs.ts';
import { isOpenToAll } from '../../s3/access-rights/isOpenToAll.ts';
import { deleteKeys } from '../../s3/deleteKeys.ts';
import { pagesFolder } from './zoneKeys.ts';

interface Page {
  bucketName: string;
  key: string;
  html: string;
}

/** The key of a zone's page: its own unless another was asked for. */
export function pageKeyOf({ id }: DropZone, asked: unknown = `${pagesFolder}${id}.html`): string {
  const key = String(asked).replace(/^\/+/, '');
  requireInput(
    key.startsWith(pagesFolder) && /\.html$/i.test(key) && !key.includes('..'),
    `hostKey must begin with "${pagesFolder}" and end with ".html".`,
  );
  return key;
}

/** Puts a page into its bucket. Other servers than AWS may not know the encryption that is named for it. */
export async function putPage(
  client: S3Client,
  { bucketName, key, html }: Page,
  isCompatible: boolean,
): Promise<void> {
  const command = new PutObjectCommand({
    Bucket: bucketName,
    Key: key,
    Body: html,
    ContentType: 'text/html; charset=utf-8',
    CacheControl: 'no-store',
    ...(!isCompatible && { ServerSideEncryption: 'AES256' }),
  });
  try {
    await client.send(command);
  } catch (error) {
    const isRefused = isAccessDenied(error) || (error as Error).name === 'InvalidArgument';
    if (!isRefused || !/kms/i.test(messageOf(error))) throw error;
    throw codedError(
      'EncryptionPolicyConflict',
      "This bucket's policy requires SSE-KMS encryption, which can't be read anonymously. Drop Zones hosts the upload page as SSE-S3 (no secrets in it) so the public URL works. Loosen the encryption-required policy on this bucket, or pick a different bucket for hosting.",
    );
  }
}

/** Waits until everybody can open a page, and fails when that takes longer: new permissions need a while. */
export async function untilOpen(
  client: () => S3Client,
  page: Pick<Page, 'bucketName' | 'key'>,
  longestWait: number,
): Promise<void> {
  const end = Date.now() + longestWait;
  while (!(await isOpenToAll(client(), page))) {
    if (Date.now() >= end)
      throw codedError(
        'PageNotPublic',
        'The page was put into the bucket, but nobody without keys can open it, so there is no link to give out. The account may block public access to all its buckets, or the server may not show pages to everybody. Save the upload page to disk and send the file instead.',
      );
    await wait(Math.min(1000, longestWait));
  }
}

/** Deletes pages of a zone, and tells which are still there. */
export async function deletePages(
  client: () => S3Client,
  bucketName: string,
  keys: readonly string[],
): Promise<RemovedPages> {
  if (!keys.length) return { pagesDeleted: 0, errors: [] };
  try {
    const { deleted, errors } = await deleteKeys(
      client,
      bucketName,
      keys.map((Key) => ({ Key })),
    );
    return {
      pagesDeleted: deleted,
      errors: errors.map(({ key = '', message, code }) => ({
        key,
        error: message || code || 'Unknown error',
      })),
    };
  } catch (error) {
    return { pagesDeleted: 0, errors: keys.map((key) => ({ key, error: messageOf(error) })) };
  }
}

/** The zone with only those of its pages that are left, or with a new one. */
export function withPages(
  zone: DropZone,
  keys: readonly string[],
  added?: HostedPage & { key: string },
): DropZone {
  const { hostedKeys: _, hostedPages = {}, ...rest } = zone;
  const known = added
    ? { ...hostedPages, [added.key]: { url: added.url, endsAt: added.endsAt } }
    : hostedPages;
  const hostedKeys = [...new Set(added ? [...keys, added.key] : keys)];
  if (!hostedKeys.length) return rest;
  return {
    ...rest,
    hostedKeys,
    hostedPages: Object.fromEntries(Object.entries(known).filter(([key]) => hostedKeys.includes(key))),
  };
}
